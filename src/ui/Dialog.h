#pragma once

#include "engine/Log.h"
#include "engine/Process.h"
#include "ui/GameUI.h"
#include "ui/UIScreenBlur.h"

// A dialog shows one record and gives one answer.
//     struct UIBuyInfo { using Answer = int; std::string ware; int most = 1; };        plain data
//     class GameDialogBuy : public Dialog<UIBuyInfo>
//     {
//         COMPONENT(GameDialogBuy)
//         void Fill(const UIBuyInfo& info) override;
//         void Buy() { Reply(m_count); }                                                called by a button: answers and closes
//     };
//     const int count = co_await Show(UIBuyInfo{.ware = ware});
// If several dialogs show the same type of record, open one by name: ShowDialog("PettyPrompt", UIPromptInfo{…}). The caller
// always gets an answer: if the dialog is closed, refused, dropped from the queue or ended by a restart, it is the default
// value. A record with a member `std::function<bool()> isCurrent` closes its dialog once that returns false.
namespace kelmor
{

namespace detail
{
template <class Record>
struct AnswerTo
{
    using Type = bool;
};
template <class Record>
    requires requires { typename Record::Answer; }
struct AnswerTo<Record>
{
    using Type = typename Record::Answer;
};
} // namespace detail

template <class Record>
struct DialogPassby final : PassbyRecord
{
    using Answer = typename detail::AnswerTo<Record>::Type;
    explicit DialogPassby(Record record) : record(std::move(record)) {}
    Record record;
    Resolver<Answer> answer;
};

template <class Record>
Outcome<typename DialogPassby<Record>::Answer> ShowDialog(const std::string& dialog, Record record,
                                                          const std::string& context = "")
{
    const auto passby = std::make_shared<DialogPassby<Record>>(std::move(record));
    const auto answer = passby->answer.GetOutcome();
    GameUI::OpenDialog(dialog, passby, context);
    return answer;
}

// Shows the record in the dialog that is registered for its type.
template <class Record>
    requires std::is_aggregate_v<Record>
Outcome<typename DialogPassby<Record>::Answer> Show(Record record, const std::string& context = "")
{
    return ShowDialog(Dialogs::For(typeid(Record)), std::move(record), context);
}

template <class Record>
class Dialog : public Component, public IGameDialog
{
public:
    using Shown = Record;
    using Passed = DialogPassby<Record>;

    void OnOpen(const Passby& passby) final
    {
        m_passed = passby.Record<Passed>();
        if (!m_passed) {
            LogError("Passby of dialog \"{}\" should be {}", opening.dialog, NameOf());
            m_passed = std::make_shared<Passed>(Record());
        }
        if constexpr (requires(const Record& record) { record.blur; }) UIScreenBlur::Set(GetObject(), m_passed->record.blur);
        const auto passed = m_passed; // a copy, because the dialog may answer at once
        Fill(passed->record);
        if constexpr (kCanBeOver) {
            this->Cancel(&Dialog::CheckCurrent);
            if (passed->record.isCurrent) this->Repeat(0, 1, &Dialog::CheckCurrent);
        }
    }
    bool OnClose() override
    {
        if (const auto passed = std::exchange(m_passed, nullptr)) passed->answer.Resolve({});
        return false;
    }
    bool ForgetsPassby() const final { return true; }

protected:
    virtual void Fill(const Record& record) = 0;
    const Record& Info() const
    {
        static const Record kNone{};
        return m_passed ? m_passed->record : kNone;
    }

    // Only has an effect once for each opening, so taps while the dialog fades out are ignored.
    void Reply(typename Passed::Answer answer)
    {
        if (!m_passed) return;
        m_passed->answer.Resolve(std::move(answer));
        Close();
    }

private:
    static constexpr bool kCanBeOver = requires(const Record& record) { record.isCurrent; };
    void CheckCurrent()
        requires kCanBeOver
    {
        if (Info().isCurrent && !Info().isCurrent()) Close();
    }
    static std::string_view NameOf()
    {
        std::string_view name = __PRETTY_FUNCTION__; // "... [Record = kelmor::UIBuyInfo]"
        name.remove_prefix(name.rfind(' ') + 1);
        name.remove_suffix(1);
        return name.substr(name.rfind(':') + 1);
    }
    std::shared_ptr<Passed> m_passed;
};

} // namespace kelmor
