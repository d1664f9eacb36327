#pragma once

#include "engine/Log.h"
#include "engine/Process.h"
#include "engine/ui/UIView.h"
#include "ui/GameUI.h"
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
// The provider is usually the feature's manager itself; an interface is for what several implement, or a higher floor.
// Another provider swaps all connections; one of a wrong type is logged and leaves the view as it is. Whoever has own steps
// for Enabled or Disabled calls these as well.
template <class Provider>
class ProviderView : public Component
{
public:
    // Null once it is gone, or the dialog closes. Who calls it all the same gets a named error, as with a dead reference.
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

    // Listens while it is shown: an inactive one begins once it is activated.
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

    // Fills again, before the next drawing.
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
