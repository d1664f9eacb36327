#include "ui/tools/GamePanelLog.h"

#include "config/Configurations.h"
#include "engine/Device.h"
#include "engine/draw/Theme.h"
#include "net/KNetworkClient.h"
#include "ui/GameUI.h"
#include "ui/UIUtility.h"
#include "ui/tools/ConsoleMgr.h"

namespace kelmor
{
namespace
{
constexpr const char* kDialog = "Log";
constexpr Vec2 kMargin{18, 20}; // of the watermark, from the corner

const Setting<bool> kWatermark{"DisplayVersionWatermark", true}, kShowBuild{"DisplayBuildName", true},
    kShowCode{"DisplayCodeVersion", true}, kShowUser{"DisplayUserId", true};
const Setting<std::string> kBuildName{"BuildName", ""};
const Setting<int> kCodeVersion{"CodeVersion", 0};

std::string VersionText()
{
    std::string text = Device::Facts().appVersion;
    if (kShowBuild && !kBuildName->empty()) text = fmt::format("{}_{}", *kBuildName, text);
    return kShowCode && kCodeVersion != 0 ? fmt::format("{}({})", text, kCodeVersion.Get()) : text;
}
} // namespace

// ---- log

void UILogItem::Describe(Type<Self>& type) { type.Parts<&Self::text>(); }

bool UILogItem::Show(const UILogInfo& info)
{
    const ConsoleMgr& console = ConsoleMgr::Instance();
    text->SetFontSize(theme::kSmallSize);
    text->SetText(info.isStackTrace ? console.StackTrace(info.index) : console.Line(info.index));
    return true;
}

void GamePanelLog::Describe(Type<Self>& type)
{
    type.Part<&Self::logTable>([](Self& self, UIRowsBase& table) {
        table.perLine = 1;
        self.On(table.onDragStart, &Self::LookBack);
    });
    type.Button<&Self::buttonFirst>(&Self::MoveToFirst);
    type.Button<&Self::buttonPrevious>(&Self::MoveToPrevious);
    type.Button<&Self::buttonNext>(&Self::MoveToNext);
    type.Button<&Self::buttonCurrent>(&Self::MoveToCurrent);
    type.Button<&Self::buttonClear>(&Self::Clear);
    type.Button<&Self::buttonClose>(&Self::Close);
    type.Text<&Self::buttonFirst>("CONSOLE/FIRST");
    type.Text<&Self::buttonPrevious>("CONSOLE/PREVIOUS");
    type.Text<&Self::buttonNext>("CONSOLE/NEXT");
    type.Text<&Self::buttonCurrent>("CONSOLE/LATEST");
    type.Text<&Self::buttonClear>("CONSOLE/CLEAR");
}

bool GamePanelLog::Visible() { return GameUI::IsDialogOpened(kDialog); }
void GamePanelLog::SetVisible(bool visible)
{
    if (visible && !Visible()) GameUI::OpenDialog(kDialog);
    if (!visible) GameUI::CloseDialog(kDialog);
}

void GamePanelLog::OnOpen(const Passby&)
{
    On(ConsoleMgr::Instance().onChanged, &Self::Changed);
    MoveToCurrent();
}

void GamePanelLog::Changed()
{
    if (IsActive() && !IsPending(&Self::Fill)) Later(0, &Self::Fill);
}

void GamePanelLog::Fill()
{
    const ConsoleMgr& console = ConsoleMgr::Instance();
    std::vector<UILogInfo> rows;
    for (int index = console.First(); index < console.End(); ++index) {
        rows.push_back({index, false});
        const LogKind kind = console.GetLogType(index);
        if (kind != LogKind::Log && kind != LogKind::Warning) rows.push_back({index, true});
    }
    logTable.Show(std::move(rows), {.keepPlace = true});
    if (m_isLive && !IsPending(&Self::ShowNewest)) Later(0, &Self::ShowNewest); // after the rows have been arranged
}

void GamePanelLog::ShowNewest()
{
    if (m_isLive) logTable->SetShare({0, 1});
}

void GamePanelLog::MoveToFirst()
{
    LookBack();
    logTable->SetShare({0, 0});
}
void GamePanelLog::MoveToCurrent()
{
    m_isLive = true;
    Changed();
}
void GamePanelLog::MoveToNext()
{
    if (m_isLive) return;
    MoveBy(1);
    if (logTable->Share().y >= 1) MoveToCurrent();
}
void GamePanelLog::MoveBy(float pages)
{
    LookBack();
    logTable->ScrollBy({0, pages * logTable->Frame().FinalClip().Height()});
    logTable->Restrict(true);
}

void GamePanelLog::Clear()
{
    ConsoleMgr::Instance().Clear();
    MoveToCurrent();
}

// ---- watermark

void GamePanelWatermark::Describe(Type<Self>& type) { type.Parts<&Self::label>(); }

void GamePanelWatermark::Fit()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root) return;
    const Box screen = root->ScreenBox();
    GetObject().SetLocalPosition(Vec3(Vec2(screen.left, screen.bottom) + kMargin, 0));
}

Process GamePanelWatermark::ShowVersion()
{
    if (!kWatermark) co_return GetObject().Destroy();
    label->SetText(VersionText());
    if (!kShowUser) co_return;
    co_await Until([] { return KNetworkClient::Exists() && KNetworkClient::Instance().IsLogin(); });
    label->SetText(fmt::format("{}@{}", KNetworkClient::Instance().UserId(), VersionText()));
}

} // namespace kelmor
