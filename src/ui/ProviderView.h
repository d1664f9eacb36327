#pragma once

#include "engine/Log.h"
#include "engine/Process.h"
#include "engine/ui/UIView.h"
#include "ui/GameUI.h"
#include "ui/Screens.h"

namespace kelmor
{

// Base for screens, dialogs and panels that show a provider's data.
//     class GameScreenQuest : public ProviderScreen<IQuestInfoProvider> {
//         void Attach(IQuestInfoProvider& quests) override
//         {
//             Follow(quests.onQuestUpdate, &Self::Changed);    // ends with the provider or the screen
//             Await(quests.RequestQuests());                   // the screen is masked until it ends
//         }
//         void Fill(IQuestInfoProvider& quests) override;      // called at most once each frame
//     };
// The provider is usually the feature's manager. Use an interface if there are several implementations or the provider belongs
// to a higher layer. A new provider replaces all connections; one of the wrong type is logged and ignored. Overrides of Enabled
// and Disabled must call the base.
template <class Provider>
class ProviderView : public Component
{
public:
    // A reference to the provider. Null once the provider is destroyed or the dialog closes; using it then throws, as with Ref.
    class Held
    {
    public:
        explicit Held(Provider* provider) : m_provider(provider) {}
        operator Provider*() const { return m_provider; }
        Provider& operator*() const
        {
            if (!m_provider) ThrowDeadReference(typeid(Provider));
            return *m_provider;
        }
        Provider* operator->() const { return &**this; }

    private:
        Provider* m_provider;
    };
    Held GetProvider() const { return Held(m_passby.As<Provider>()); }

    // Connects to the provider while the view is active.
    void SetProvider(const Passby& passby)
    {
        if (passby != m_passby) LetGo();
        m_passby = passby;
        if (!passby.IsNone() && !GetProvider()) LogError("{}: opened with something that isn't its provider", Who());
        if (this->IsActive()) Listen();
        Changed();
    }
    void Detach()
    {
        LetGo();
        m_passby = {};
    }

    // Calls Fill before the next drawing.
    void Changed()
    {
        if (!std::exchange(m_isAsked, true)) UIView::BeforeDrawing(*this, &ProviderView::FillNow);
    }

protected:
    void Enabled() override
    {
        Listen();
        Changed();
    }
    void Disabled() override { LetGo(); }

    virtual void Attach(Provider&) {}
    virtual void Fill(Provider& provider) = 0;
    virtual void Mask(bool) {} // called with true while the first data is awaited; the back button works meanwhile

    template <class... Args, class Handler>
    void Follow(Event<Args...>& event, Handler handler)
    {
        event.Add(*this, Method<Args...>(handler), *m_attachment);
    }
    // Calls Fill when the wait ends, also after a failure.
    template <class Awaitable>
    void Await(Awaitable awaitable)
    {
        WaitFor(std::move(awaitable), Ref<Attachment>(*m_attachment));
    }

    // Calls a method every 30 seconds while the view is open. Use it to request data that other players change, because the
    // server sends news only together with answers.
    template <class Owner, class Result>
    void KeepAsking(Result (Owner::*ask)())
    {
        AskAgain(Method<>(ask), Ref<Attachment>(*m_attachment));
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

    Process AskAgain(Method<> ask, Ref<Attachment> attachment)
    {
        constexpr double kEvery = 30;
        for (;;) {
            co_await Seconds(kEvery);
            if (!attachment) co_return;
            ask(this);
        }
    }

    void Listen()
    {
        Provider* provider = GetProvider();
        if (m_attachment || !provider) return;
        m_attachment = std::make_unique<Attachment>();
        Attach(*provider);
    }
    void LetGo()
    {
        m_attachment.reset();
        if (std::exchange(m_waits, 0) > 0) Mask(false);
    }

    void FillNow()
    {
        m_isAsked = false;
        if (!this->IsActive()) return;
        Listen();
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
    void SetPassbyObject(const Passby& passby) override
    {
        if (passby.IsNone()) LogWarning("{}: opened without its provider, so it stays empty", this->Who());
        this->SetProvider(passby);
    }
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
