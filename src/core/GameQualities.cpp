#include "core/GameQualities.h"

#include "assets/ResourceMgr.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "core/ResolutionSelector.h"
#include "engine/Device.h"
#include "engine/Fog.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Preferences.h"
#include "engine/Renderer.h"
#include "engine/Template.h"

#include <array>

namespace kelmor
{
namespace
{
constexpr const char* QUALITY_LEVEL_KEY = "QualityLevel";
constexpr const char* RECOMMENDED_QUALITY_LEVEL_KEY = "QualityLevelRecommended";
constexpr const char* PROMPT_QUALITY_LEVEL_KEY = "PromptQualityLevelFromPT";
constexpr const char* QUALITY_CFG_NAME = "qualities";
constexpr const char* kBundle = "chaos";

const Setting<std::string> kDefault{"DefaultQuality", "Medium"};

struct SwitchInfo
{
    std::string name;
    bool low = false, medium = false, high = false, ultra = false;
};
const SheetTable<SwitchInfo> s_switches{"QualitySwitch", [](Columns<SwitchInfo>& column) {
                                            column("Name", &SwitchInfo::name).Key();
                                            column("Low", &SwitchInfo::low);
                                            column("Medium", &SwitchInfo::medium);
                                            column("High", &SwitchInfo::high);
                                            column("Ultra", &SwitchInfo::ultra);
                                        }};

struct State
{
    QualityLevel level = QualityLevel::Unknown, recommended = QualityLevel::Unknown, proposed = QualityLevel::Unknown;
    GameQualities::LevelSettings settings;
    std::vector<GameQualities::LevelSettings> levels;
    Event<QualityLevel> onChange;
};
Session<State> s;

// Levels in a bundle replace those that ship with the game.
std::vector<GameQualities::LevelSettings> ReadLevels()
{
    TemplatePtr found;
    for (const char* name : {"qualities_android", QUALITY_CFG_NAME})
        if (!found) found = Template::From(ResourceMgr::Load(kBundle, name, "GameObject", false));
    if (!found) found = FindTemplate(QUALITY_CFG_NAME);
    if (!found) {
        LogError("GameQualities can not loaded \"{}\".", QUALITY_CFG_NAME);
        return {};
    }
    Object& read = found->CopyInactive();
    const GameQualities* qualities = read.Get<GameQualities>();
    auto levels = qualities ? qualities->levels : std::vector<GameQualities::LevelSettings>();
    read.DestroyNow();
    return levels;
}

// Sets the detail of edges and shadows. With few processors only the highest level smooths edges while something moves.
void SelectPreset(QualityLevel level)
{
    using enum SceneLook::Detail;
    constexpr int kEnough = 4;
    const QualityLevel full = Device::Facts().processors < kEnough ? QualityLevel::Ultra : QualityLevel::High;
    SceneLook::detail = level == QualityLevel::Low ? Low : level < full ? Usual : Full;
}

void ApplySettings()
{
    const GameQualities::LevelSettings& settings = s->settings;
    Fog::isAllowed = settings.fog;
    if (ResolutionSelector* selector = ResolutionSelector::Current())
        settings.adaptResolution ? selector->UpdateResolution() : selector->ResetResolution();
    GameQualities::onApplied()(settings);
}

void ApplyQualitySettings()
{
    if (s->level == QualityLevel::Unknown) return; // before Load
    SelectPreset(s->level);
    if (s->levels.empty()) s->levels = ReadLevels();
    if (s->levels.empty()) return;
    const auto index = static_cast<std::size_t>(s->level);
    if (index >= s->levels.size())
        return LogError("Invalid extra quality level settings or invalid extra quality level index {}", index);
    s->settings = s->levels[index];
    ApplySettings();
}

std::optional<QualityLevel> Remembered(const char* key)
{
    const std::string text = Preferences::GetText(key);
    const auto level = Parse<QualityLevel>(text);
    if (!level) LogWarning("GameQualities: \"{}\" is no quality level for \"{}\"", text, key);
    return level;
}

QualityLevel StartingLevel()
{
    if (GameQualities::HasQualityLevel()) {
        const auto level = Remembered(QUALITY_LEVEL_KEY);
        return level && *level != QualityLevel::Unknown ? *level
                                                        : Parse<QualityLevel>(kDefault.Get()).value_or(QualityLevel::Medium);
    }
    const QualityLevel recommended = GameQualities::RecommendedQualityLevel();
    return recommended != QualityLevel::Unknown ? recommended : DeviceProbe::ProbeQualityLevel();
}
} // namespace

void GameQualities::Describe(Type<Self>& type) { type.Fields<&Self::levels>(); }

Event<QualityLevel>& GameQualities::onQualityLevelChange() { return s->onChange; }
Event<const GameQualities::LevelSettings&>& GameQualities::onApplied()
{
    static Event<const LevelSettings&> event; // survives restarts, because its handlers are added only once
    return event;
}

QualityLevel GameQualities::Level() { return s->level; }
const GameQualities::LevelSettings& GameQualities::Settings() { return s->settings; }
bool GameQualities::HasQualityLevel() { return Preferences::Has(QUALITY_LEVEL_KEY); }

void GameQualities::Load()
{
    s->level = StartingLevel();
    ApplyQualitySettings();
}

void GameQualities::SetLevel(QualityLevel level)
{
    if (level == s->level) return;
    Log("QualityLevel changed from {} to {}.", EnumName(s->level), EnumName(level));
    s->level = level;
    ApplyQualitySettings();
    s->onChange(level);
    Preferences::SetText(QUALITY_LEVEL_KEY, EnumName(level));
}

// ---- from outside

QualityLevel GameQualities::RecommendedQualityLevel()
{
    if (!Preferences::Has(RECOMMENDED_QUALITY_LEVEL_KEY)) return s->recommended;
    if (const auto level = Remembered(RECOMMENDED_QUALITY_LEVEL_KEY)) {
        s->recommended = *level;
        Log("GameQualities RecommendedQualityLevel loaded={}", EnumName(*level));
    }
    return s->recommended;
}

void GameQualities::SetRecommendedQualityLevel(QualityLevel level)
{
    s->recommended = level;
    if (level == QualityLevel::Unknown) {
        Preferences::Delete(RECOMMENDED_QUALITY_LEVEL_KEY);
        return Log("GameQualities RecommendedQualityLevel removed");
    }
    Preferences::SetText(RECOMMENDED_QUALITY_LEVEL_KEY, EnumName(level));
    Log("GameQualities RecommendedQualityLevel set to {}", EnumName(level));
}

QualityLevel GameQualities::Proposed() { return s->proposed; }
void GameQualities::Propose(QualityLevel level) { s->proposed = level; }
bool GameQualities::HasPromptQualityLevel() { return Preferences::Has(PROMPT_QUALITY_LEVEL_KEY); }
void GameQualities::SavePromptQualityLevel() { Preferences::SetText(PROMPT_QUALITY_LEVEL_KEY, PROMPT_QUALITY_LEVEL_KEY); }

// ---- parts of scenes

std::optional<bool> GameQualities::IsSwitchedOn(std::string_view key, QualityLevel level)
{
    const SwitchInfo* row = key.empty() ? nullptr : s_switches.Find(key);
    if (!row) return {};
    const std::array on{row->low, row->medium, row->high, row->ultra};
    const auto index = static_cast<std::size_t>(level);
    return index < on.size() && on[index];
}

void GameQualitySwitch::Describe(Type<Self>& type)
{
    type.Fields<&Self::targets, &Self::configKey, &Self::beginQuality, &Self::endQuality>();
}

void GameQualitySwitch::Created()
{
    if (!targets.empty() && targets.front()) m_enabled = targets.front()->IsEnabled();
    UpdateTargets(GameQualities::Level());
    On(GameQualities::onQualityLevelChange(), &Self::UpdateTargets);
}

void GameQualitySwitch::UpdateTargets(QualityLevel quality)
{
    const bool isInRange = beginQuality <= quality && quality <= endQuality;
    const bool wanted = GameQualities::IsSwitchedOn(configKey, quality).value_or(isInRange);
    if (wanted != m_enabled) SetTargets(wanted);
}

void GameQualitySwitch::SetTargets(bool enable)
{
    m_enabled = enable;
    for (const Ref<Component>& target : targets)
        if (target) target->SetEnabled(enable);
    Log("GameQualitySwitch \"{}\" SetTargets {}", configKey.empty() ? GetObject().Name() : configKey, enable);
}

} // namespace kelmor
