#include "modes/campaign/CampaignMgr.h"

#include "assets/CommonDef.h"
#include "assets/ResourceMgr.h"
#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/flow/SceneInfo.h"
#include "config/Configurations.h"
#include "core/Lessons.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Physics.h"
#include "engine/Template.h"
#include "modes/campaign/map/CampaignConfig.h"
#include "modes/campaign/map/CampaignMap.h"
#include "modes/campaign/map/CampaignNode.h"
#include "modes/campaign/map/CampaignRegion.h"
#include "platform/Sound.h"
#include "player/CampaignRecords.h"
#include "ui/GameUI.h"
#include "ui/IdleDetector.h"

#include <algorithm>

// The map: into a chapter, and back to the whole world.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<float> kExitTime{"CameraExitRegionTime", 1}, kEnterTime{"CameraEnterRegionTime", 0.65f}; // seconds
const Setting<std::string> kRetryUnlock{"PveRetryUnlock", ""}, kMusicMap{"MusicMap", ""};
constexpr Color kNormalLight = kWhite, kEliteLight = Color::Hex(0xC9B3FF), kHellLight = Color::Hex(0xFF9A80);

int MissionNumber(const Battle& battle)
{
    const ResCampaignInfo* node = CampaignMgr::Nodes().Find(battle.campaign);
    const auto number = node ? Parse<int>(node->numstr.substr(node->numstr.rfind('-') + 1)) : std::nullopt; // "1-3", or "3"
    return number ? node->chapter * 1000 + *number : 0;
}

std::pair<int, int> ChapterStars(const Battle& battle)
{
    const ResCampaignInfo* node = CampaignMgr::Nodes().Find(battle.campaign);
    return node ? CampaignMgr::ChapterStars(node->chapter, node->difficulty) : std::pair{0, 0};
}

std::string TitleOf(const Battle& battle)
{
    const ResCampaignInfo* node = CampaignMgr::Instance().Nodes().Find(battle.campaign);
    return node ? CampaignMgr::GetLocalizedFullName(*node) : std::string();
}
const BattleModeFeature s_battles{BATTLE_MODE_CAMPAIGN,
                                  {.title = &TitleOf, .missionNumber = &MissionNumber, .chapterStars = &ChapterStars}};
} // namespace

bool CampaignMgr::CanFightAgain(const std::string& node) const
{
    return Nodes().Find(node) && CampaignRecords::IsCampaignFinished(kRetryUnlock.Get()) && CanChallengeCampaign(node);
}

const ResCampaignInfo* CampaignMgr::SelectedNode() const
{
    const ResCampaignInfo* selected = Nodes().Find(m_selected);
    return selected ? selected : NextNode();
}

void CampaignMgr::OpenCampaign(const std::string& node)
{
    if (const ResCampaignInfo* row = Nodes().Find(node))
        SwitchIn(ContextNodeType::CampaignNode, {key::EnterCampaign = row, key::BI = "tap_campaign_node"});
}

// ---- the world loads

void CampaignMgr::Request(const std::string& customTag)
{
    if (!customTag.empty()) return; // already loaded
    LevelMgr::Instance().LoadWorld(
        GAMEMODE_CAMPAIGN, "Campaign",
        {.onLoaded = {*this, &CampaignMgr::OnLevelLoaded}, .localizedName = Localisation::Get("SCENE_CAMPAIGN")});
}

Process CampaignMgr::OnLevelLoaded(bool failed)
{
    CampaignConfig* config = CampaignConfig::Instance();
    if (failed) {
        LogError("Campaign Level load error happen !");
    } else if (!config) {
        LogError("loaded secen without campaign config.");
    } else if (!config->map) {
        LogError("loaded secen without campaign map.");
    } else {
        BuildRegions(*config);
        m_stands = true;
        UpdateZoomLevelAccess();
        for (const auto& chapter : m_chapters)
            if (chapter) chapter->TriggerRefresh();
        config->SetCurrentLevel(m_zoomFlag - 1);
        config->ExitRegion(m_region, 0, true);
        if (!IsRegionView()) ShowWorld();
        config->map->FogCheck(m_chapterFlag);
        OnSelectDifficultyChange();
        PlayMusic(kMusicMap.Get());
        // Another feature has news in this chapter.
        for (int chapter = 1; chapter <= static_cast<int>(m_chapters.size()); ++chapter)
            if (const ResCampaignInfo* end = Nodes().EndOf(chapter, CampaignDifficultyNormal))
                if (CampaignRecords::IsCampaignFinished(end->uniqueName))
                    Lessons::SetDone(fmt::format("Chapter{}Won", chapter));
        Lessons::Enter(TutorialEventCondition::In_Campaign); // first, so that no lesson for the city begins on the map
        Lessons::Trigger(TutorialEventTrigger::CampaignEntry);
    }
    On(GameUI::OnScreenSwitchEnd, &Self::OnLoadingToCampaign);
    ClientContext::Instance().WorldBegins(GAMEMODE_CAMPAIGN);
    co_await Until([] { return LevelMgr::Instance().IsFinished(); });
    ClientContext::Instance().WorldLoaded(GAMEMODE_CAMPAIGN);
}

// Creates the chapters that the player has reached, and the next one. That one gets its nodes when it opens.
void CampaignMgr::BuildRegions(CampaignConfig& config)
{
    Object* root = LevelMgr::Instance().Current();
    const std::size_t count = std::min(config.chapters.size(), static_cast<std::size_t>(m_chapterFlag) + 1);
    m_areas.resize(config.chapters.size());
    m_chapters.resize(config.chapters.size());
    for (std::size_t i = 0; i < count; ++i) {
        const int chapter = static_cast<int>(i) + 1;
        if (!m_areas[i]) {
            const std::string& name = config.chapters[i].loadName;
            TemplatePtr source = Template::From(ResourceMgr::Load(CommonDef::AB_MAPS, name, "GameObject", false));
            if (!source) source = FindTemplate("maps/" + name); // ships with the game
            m_areas[i] = source ? source->Copy(root).Get<CampaignRegionArea>() : nullptr;
            if (!m_areas[i]) {
                LogError("[OnCampaignLoaded] ResourceMgr Load CommonDef.AB_MAPS Failed:{}", name);
                continue;
            }
            config.SetBackground(chapter, m_areas[i]->background.Get());
            config.CloseBackground(static_cast<int>(i), true);
        }
        if (chapter > m_chapterFlag) // its nodes can't be tapped until they have risen
            for (const CampaignNode* node : m_areas[i]->Nodes())
                if (auto* collider = node->GetObject().Get<Collider>()) collider->SetEnabled(false);
        if (m_chapters[i] || chapter > m_chapterFlag) continue;
        m_chapters[i] = m_areas[i]->GetObject().Add<CampaignChapter>();
        m_chapters[i]->Init(chapter, m_areas[i]->Nodes());
        for (const ResCampaignInfo* node : Nodes().Of(chapter, CampaignDifficultyNormal))
            if (node->isEnable && !GetNode(node->name))
                LogWarning("The battle {} can't be reached, because the map {} has no place for it", node->name,
                           config.chapters[i].loadName);
    }
    std::vector<CampaignRegionArea*> areas;
    for (const auto& area : m_areas)
        if (area) areas.push_back(area.Get());
    config.map->Init(std::move(areas));
}

// After a completed chapter the world map shows the finished way and the newly opened chapter.
void CampaignMgr::OnLoadingToCampaign(const std::string& from, const std::string& to)
{
    if (from != "Loading" || to != "Campaign" || !std::exchange(m_inCompleteRegion, false)) return;
    constexpr float kSlowly = 4; // seconds
    if (!IsRegionView()) return;
    LeaveChapter(kSlowly);
    PlayMusic(SceneInfo::GetBattleMusic(Battle::Current()));
}

// ---- into a chapter, and back

CampaignChapter* CampaignMgr::EnteredChapter() const
{
    const auto place = static_cast<std::size_t>(m_region - 1);
    return IsRegionView() && place < m_chapters.size() ? m_chapters[place].Get() : nullptr;
}

CampaignNode* CampaignMgr::GetNode(const std::string& keyName) const
{
    for (const auto& chapter : m_chapters)
        for (const auto& node : chapter ? chapter->Nodes() : std::vector<Ref<CampaignNode>>())
            if (node && node->keyName == keyName) return node.Get();
    return nullptr;
}

ICampaignMap::Chapter CampaignMgr::SetupCampaign(const ResCampaignInfo& node)
{
    Select(node);
    return {node.chapter, node.difficulty};
}

void CampaignMgr::GoTo(int chapter, CampaignDifficulty difficulty, bool immediately)
{
    Cancel(&Self::Arrive);
    const CampaignChapter* entered = EnteredChapter();
    const bool stands = m_stands && GameModes::Current() == GAMEMODE_CAMPAIGN && CampaignConfig::Instance();
    const bool isInAnother = entered && entered->IsShown() && chapter != m_region;
    if (stands && isInAnother && chapter > 0 && !immediately) { // up, and down into that one
        m_next = {chapter, difficulty};
        Later(kEnterTime, &Self::Arrive);
        Remember();
        return ExitRegion(kExitTime);
    }
    if (stands && chapter < 1) ExitRegion(0);
    if (isInAnother) Sink();
    m_region = std::max(chapter, 0);
    SetSelectedDifficulty(difficulty);
    entered = EnteredChapter();
    if (stands && chapter > 0 && !(entered && entered->IsShown())) EnterRegion(chapter, immediately);
    Remember();
}

void CampaignMgr::Arrive() { GoTo(m_next.number, m_next.difficulty, false); }

void CampaignMgr::Remember()
{
    NodeParameters* place = ClientContext::Instance().ParametersOf(ContextNodeType::CampaignRegion);
    const Chapter shown = IsBetweenChapters() ? m_next : Chapter{m_region, m_difficulty};
    if (!place || shown.number < 1) return;
    place->Set(key::EnterRegion = shown.number);
    place->Set(key::EnterDiff = shown.difficulty);
}

void CampaignMgr::Sink()
{
    if (CampaignChapter* chapter = EnteredChapter(); chapter && chapter->IsShown()) chapter->ShowChapter(false, 0, false);
}

void CampaignMgr::EnterRegion(int region, bool immediately)
{
    CampaignConfig* config = CampaignConfig::Instance();
    if (region < 1 || region > static_cast<int>(m_chapters.size())) {
        LogError("Enter Region error, region:{}", region);
        region = 1;
    }
    IdleDetector::Ping();
    m_region = region;
    SetNodeTapLock(false);
    if (const ResChapterInfo* row = GetChapterInfo(region)) PlayMusic(row->music);
    const float time = immediately || !config ? 0 : config->zoom_in_visual_time;
    if (config) config->GetInRegion(region, time);
    if (CampaignChapter* chapter = EnteredChapter()) chapter->ShowChapter(true, time, immediately);
    onViewChanged(false, time);
    onChapterEnter(region);
    OnSelectDifficultyChange();
}

void CampaignMgr::ExitRegion(float visualTime)
{
    IdleDetector::Ping();
    if (!IsRegionView()) return;
    Sink();
    if (CampaignConfig* config = CampaignConfig::Instance()) config->ExitRegion(m_region, visualTime, false);
    PlayMusic(kMusicMap.Get());
    ShowWorld();
    onChapterExit(visualTime);
    OnSelectDifficultyChange();
}

void CampaignMgr::ShowWorld()
{
    m_region = 0;
    onViewChanged(true, 0);
}

void CampaignMgr::OnExitState()
{
    m_selected.clear();
    Off(GameUI::OnScreenSwitchEnd, &Self::OnLoadingToCampaign);
    Cancel(&Self::Arrive);
    Sink(); // it is entered again later
    m_stands = false;
}

void CampaignMgr::BackToMap()
{
    SetNodeTapLock(false);
    constexpr float kVisualTime = 3;
    LeaveChapter(kVisualTime);
}

// Flies to the view of the whole world and leaves the chapter's place.
void CampaignMgr::LeaveChapter(float visualTime)
{
    const bool isBetween = IsBetweenChapters(); // above them already
    Cancel(&Self::Arrive);
    ExitRegion(visualTime);
    if (ClientContext::Instance().ParametersOf(ContextNodeType::CampaignRegion))
        SwitchOut(ContextNodeType::None, {key::Ignore = true});
    if (isBetween) onChapterUpdated();
}

void CampaignMgr::BackToCity()
{
    SetNodeTapLock(false);
    SwitchTo(ContextNodeType::Manor);
}

void CampaignMgr::UpdateIdleIcon()
{
    if (CampaignChapter* chapter = EnteredChapter()) chapter->TriggerRefresh();
}

// ---- the difficulty

void CampaignMgr::SetSelectedDifficulty(CampaignDifficulty difficulty)
{
    if (difficulty == CampaignDifficultyUnknown || std::exchange(m_difficulty, difficulty) == difficulty) return;
    m_next.difficulty = difficulty; // also on the way to another chapter
    OnSelectDifficultyChange();
    if (CampaignChapter* chapter = EnteredChapter(); chapter && chapter->IsShown()) chapter->TriggerRefreshEx();
    Remember();
    onChapterUpdated();
}

void CampaignMgr::OnSelectDifficultyChange()
{
    CampaignMap* map = CampaignMap::Instance();
    if (!map) return;
    const bool isNormal = !IsRegionView() || m_difficulty == CampaignDifficultyNormal;
    map->SetMapLightColor(isNormal ? kNormalLight : m_difficulty == CampaignDifficultyElite ? kEliteLight : kHellLight);
    map->SetMapLightingFX(m_region, m_difficulty);
}

} // namespace kelmor
