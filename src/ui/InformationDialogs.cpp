#include "ui/InformationDialogs.h"

#include "assets/Effects.h"
#include "core/OpenPage.h"
#include "engine/Engine.h"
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
