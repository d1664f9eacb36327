#include "ui/InformationDialogs.h"

#include "assets/Effects.h"
#include "core/OpenPage.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/ui/UITouch.h"
#include "platform/Sound.h"
#include "ui/UIUtility.h"
#include "ui/Waiting.h"

namespace kelmor
{

// ---- rules

void GameDialogRule::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::page>();
    type.Button<&Self::buttonClose>(&Self::Confirm);
    type.Button<&Self::buttonQAUrl>(&Self::OpenQAUrl);
    type.Button<&Self::buttonConfirm>(&Self::Confirm);
    type.Text<&Self::buttonQAUrl>("RULE_QA");
    type.Text<&Self::buttonConfirm>("CONFIRM");
}

void GameDialogRule::Fill(const UIRuleInfo& info)
{
    labelTitle->SetText(info.title);
    page->Show(UIUtility::GetLocal(info.content) + UIUtility::GetLocal(info.extra));
    buttonQAUrl->GetObject().SetActive(!info.QAUrl.empty());
}

void GameDialogRule::OpenQAUrl()
{
    if (!Info().QAUrl.empty()) OpenPage(Info().QAUrl);
}

// ---- centre notice

void GameDialogCityNoticeInfo::Describe(Type<Self>& type)
{
    type.Parts<&Self::noticeTitle, &Self::noticeIcon, &Self::noticeContent>();
}

void GameDialogCityNoticeInfo::Created()
{
    Dialog::Created();
    On(UITouch::OnTouched(), &Self::Tap); // wherever
}

void GameDialogCityNoticeInfo::Fill(const UICityNoticeInfo& info)
{
    noticeTitle->SetText(info.title.IsEmpty() ? "NOTICE_TITLE" : info.title);
    noticeContent->SetText(info.content);
    UIUtility::SetImage(*noticeIcon, info.icon.empty() ? "icon_notice" : info.icon, "icon_notice");
    PlayEffect("fx_ui_notice", GetObject());
    PlayUISound("city_notice");
    m_closableAt = Clock::Real() + DISPLAY_TIME;
    m_expiry.Stop();
    m_expiry = Expire(std::max<double>(info.duration, DISPLAY_TIME));
    LetTapsThrough();
}

// The notice opens by itself, so a tap at that moment is meant for the screen behind it.
Process GameDialogCityNoticeInfo::LetTapsThrough()
{
    constexpr double kReaction = 0.4; // seconds
    co_await EndOfFrame();            // the layout makes the widgets touchable
    std::vector<Ref<UIWidget>> covers;
    for (UIWidget* widget : GetObject().GetAllBelow<UIWidget>())
        if (widget->IsTouchable()) covers.emplace_back(*widget);
    const auto cover = [covers](bool isTouchable) {
        for (const Ref<UIWidget>& widget : covers)
            if (widget) widget->SetTouchable(isTouchable);
    };
    const Guard restore = [cover] { cover(true); };
    cover(false);
    co_await RealSeconds(kReaction);
}

Process GameDialogCityNoticeInfo::Expire(double seconds)
{
    co_await RealSeconds(seconds);
    Reply(true);
}

void GameDialogCityNoticeInfo::Tap()
{
    if (Clock::Real() >= m_closableAt) Reply(true);
}

// ---- the rest

void GameDialogCinematic::Created()
{
    Dialog::Created();
    Object::Make("cover", &GetObject()).Add<UICover>();
    auto& words = Object::Make("words", &GetObject()).Add<UILabel>();
    words.SetSize({900, 60});
    words.SetAlign(Align::Center);
    words.SetColor(theme::kMuted);
    words.SetText(Text("CINEMATIC_MISSING"));
}

Process GameDialogCinematic::Play()
{
    co_await RealSeconds(1);
    Reply(true);
}

void DialogMoreTips::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::page>();
    type.Button<&Self::buttonConfirm>(&Self::Close);
    type.Text<&Self::labelTitle>("MORE_TIPS/TITLE");
    type.Text<&Self::buttonConfirm>("CONFIRM");
}

void DialogMoreTips::OnOpen(const Passby&) { page->Show(UIUtility::GetLocal("MORE_TIPS/TEXT")); }

void GameDialogSolidColor::Created() { Object::Make("cover", &GetObject()).Add<UICover>(); }

} // namespace kelmor
