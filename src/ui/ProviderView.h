#pragma once

#include "engine/Log.h"
#include "engine/Process.h"
#include "engine/ui/UIView.h"
#include "ui/Screens.h"

namespace kelmor
{

// What screens, dialogs and panels with a provider have in common.
//     class GameScreenQuest : public ProviderScreen<IQuestInfoProvider> {
//         void Attach(IQuestInfoProvider& quests) override
//         {
//             Follow(quests.onQuestUpdate, &Self::Changed);    // let go with the provider or the screen
//             Await(quests.RequestQuests());                   // masked until it ends
//         }
//         void Fill(IQuestInfoProvider& quests) override;      // at most once a frame, however many changes
//     };
// Another provider swaps all connections; one of a wrong type is logged and leaves the view empty.
template <class Provider>
class ProviderView : public Component
{
public:
    Provider* GetProvider() const { return m_passby.As<Provider>(); }
    bool IsWaiting() const { return m_waits > 0; }

    void SetProvider(const Passby& passby)
    {
        const bool same = m_attachment && m_passby == passby;
        m_passby = passby;
        if (!same) {
            m_attachment.reset();
            m_waits = 0;
            Provider* provider = GetProvider();
            if (!provider) {
                if (!passby.IsNone()) LogError("{}: opened with something that isn't its provider", Who());
                return;
            }
            m_attachment = std::make_unique<Attachment>();
            Attach(*provider);
        }
        Changed();
    }
    void Detach()
    {
        m_attachment.reset();
        m_passby = {};
    }

    // Fills again, before the next drawing.
    void Changed()
    {
        if (!std::exchange(m_isAsked, true)) UIView::BeforeDrawing(*this, &ProviderView::FillNow);
    }

protected:
    virtual void Attach(Provider&) {}
    virtual void Fill(Provider& provider) = 0;
    virtual void Mask(bool) {} // while it waits for its first data; "back" works all the same

    template <class... Args, class Handler>
    void Follow(Event<Args...>& event, Handler handler)
    {
        event.Add(*this, Method<Args...>(handler), *m_attachment);
    }
    // However the wait ends, what is known then is shown.
    template <class Awaitable>
    void Await(Awaitable awaitable)
    {
        WaitFor(std::move(awaitable), Ref<Attachment>(*m_attachment));
    }

private:
    struct Attachment final : Living
    {};

    template <class Awaitable>
    Process WaitFor(Awaitable awaitable, Ref<Attachment> attachment)
    {
        if (m_waits++ == 0) Mask(true);
        static_cast<void>(co_await awaitable);
        if (!attachment) co_return;
        if (--m_waits == 0) Mask(false);
        Changed();
    }

    void FillNow()
    {
        m_isAsked = false;
        if (Provider* provider = GetProvider()) Fill(*provider);
    }

    Passby m_passby;
    std::unique_ptr<Attachment> m_attachment;
    int m_waits = 0;
    bool m_isAsked = false;
};

template <class Provider>
class ProviderScreen : public ProviderView<Provider>, public IGameScreen
{
public:
    void SetPassbyObject(const Passby& passby) override { this->SetProvider(passby); }
};

template <class Provider>
class ProviderDialog : public ProviderView<Provider>, public IGameDialog
{
public:
    void OnOpen(const Passby& passby) override { this->SetProvider(passby); }
    bool OnClose() override
    {
        this->Detach();
        return false;
    }
};

} // namespace kelmor
