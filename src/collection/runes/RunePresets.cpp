#include "collection/runes/RunePresets.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroStats.h"
#include "collection/heroes/PowerChange.h"
#include "collection/runes/RuneSnapshot.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Find.h"
#include "net/Send.h"
#include "player/PlayerMgr.h"
#include "ui/NameDialog.h"

#include <algorithm>
#include <map>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kFree{"RunePresetFreeCount", 5}, kMost{"RunePresetMaxCount", 10}, kGemUnlockScale{"GemUnlockScale", 100};

Session<std::map<int, std::string>> s_loading; // the hero by place

RunePreset Find(int place)
{
    const auto& known = PlayerMgr::Instance().presetRune;
    const auto preset = known.find(place);
    return preset == known.end() ? RunePreset{.index = place} : preset->second;
}

std::vector<std::int32_t> Ids(const std::vector<Rune>& runes)
{
    std::vector<std::int32_t> ids;
    for (const Rune& rune : runes) ids.push_back(rune.id);
    return ids;
}
bool AreSame(std::vector<std::int32_t> some, std::vector<std::int32_t> others)
{
    return std::ranges::is_permutation(some, others);
}
} // namespace

// ---- which there are

int RunePresets::Places() { return std::max<int>(kFree, PlayerMgr::Instance().runePresetTotalIndex); }
bool RunePresets::CanUnlock() { return Places() < kMost; }
Price RunePresets::UnlockPrice() { return {GameGemCurrency, kGemUnlockScale * (Places() - kFree + 1)}; }

std::vector<RunePreset> RunePresets::All()
{
    std::vector<RunePreset> presets;
    for (int place = 1; place <= Places(); ++place) presets.push_back(Find(place));
    return presets;
}

std::vector<Rune> RunePresets::RunesOf(const RunePreset& preset)
{
    Player& player = Me();
    std::vector<Rune> runes;
    for (const int id : preset.runeId) {
        const auto worn = player.GetRuneInHero().find(id);
        if (const Rune* rune = player.GetRune(id))
            runes.push_back(*rune);
        else if (worn != player.GetRuneInHero().end())
            runes.push_back(*worn->second);
    }
    return runes;
}

Text RunePresets::NameOf(const RunePreset& preset)
{
    return preset.soltName.empty() ? Text("RUNE/PRESET_N", {std::to_string(preset.index)}) : Text::Plain(preset.soltName);
}

Text RunePresets::LostWith(const std::vector<int>& runes, const Text& why)
{
    for (const RunePreset& preset : All()) {
        if (std::ranges::none_of(preset.runeId, [&](int id) { return Contains(runes, id); })) continue;
        const std::string name = preset.soltName; // given by the player; an argument is shown as it is written
        const Text set("RUNE/IN_PRESET", {name.empty() ? NameOf(preset).Shown() : name});
        return why.IsEmpty() ? set : Text::Ready(why.Shown() + "\n" + set.Shown());
    }
    return why;
}

// ---- deeds

void RunePresets::Save(int place, std::string_view heroId)
{
    const auto hero = Me().Get<HeroMgr>().Find(heroId);
    RunePreset preset = Find(place);
    if (!hero || hero->info.runes.empty()) return Toast("RUNE/PRESET_HERO_HAS_NO_RUNE", MessageType::Warning);
    if (AreSame(preset.runeId, Ids(hero->info.runes))) return;
    preset.runeId = Ids(hero->info.runes);
    Send<MSG_SAVE_PRESET_RUNE_REQ>({.presetRune = std::move(preset)});
}

bool RunePresets::WouldReplace(int place, std::string_view heroId)
{
    const auto hero = Me().Get<HeroMgr>().Find(heroId);
    const RunePreset preset = Find(place);
    return hero && !hero->info.runes.empty() && !RunesOf(preset).empty() && !AreSame(preset.runeId, Ids(hero->info.runes));
}

Outcome<bool> RunePresets::MayLoad(int place, std::string_view heroId)
{
    const auto hero = Me().Get<HeroMgr>().Find(heroId);
    const std::vector<Rune> runes = RunesOf(Find(place));
    if (!hero || runes.empty()) return false;
    const auto refuse = [](const char* why) {
        Toast(why, MessageType::Warning);
        return false;
    };
    if (AreSame(Ids(runes), Ids(hero->info.runes))) return refuse("RUNE/HERO_RUNE_SAME_WITH_PRESET");
    const auto isIn = [](const std::vector<Rune>& all) {
        return [&all](const Rune& rune) { return Contains(all, rune.id, &Rune::id); };
    };
    const auto kept = std::ranges::count_if(hero->info.runes, isIn(runes));
    const auto leave = std::ssize(hero->info.runes) - kept;
    const auto come = std::ranges::count_if(runes, [](const Rune& rune) { return Me().GetRune(rune.id); });
    if (!RuneSnapshot::Mine().HasRoom(static_cast<int>(leave), static_cast<int>(come)))
        return refuse("RUNE/NOT_ENOUGH_RUNE_PRESET_SPACE");
    const auto others =
        std::ranges::count_if(runes, [&](const Rune& rune) { return !rune.soulBind.Get().empty() && rune.soulBind != heroId; });
    if (others < 1) return true;
    return AskToPay(RuneSnapshot::RebindPrice(static_cast<int>(others)), "RUNE/LOAD_COST_GEM_TITLE",
                    "RUNE/LOAD_COST_GEM_CONTENT");
}

Text RunePresets::TakenFrom(int place, std::string_view heroId)
{
    const RunePreset preset = Find(place);
    const auto isInSet = [&](const Rune& rune) { return Contains(preset.runeId, rune.id); };
    std::vector<std::string> names;
    for (const auto& hero : Me().Get<HeroMgr>().All()) {
        const HeroDef* def = HeroTables::GetDef(hero->Id());
        if (def && hero->Id() != heroId && std::ranges::any_of(hero->info.runes, isInSet))
            names.push_back(Text(def->DisplayName).Shown());
    }
    return names.empty() ? Text() : Text("RUNE/PRESET_TAKEN_FROM", {Join(names, ", ")});
}

void RunePresets::Load(int place, std::string_view heroId)
{
    (*s_loading)[place] = heroId;
    Send<MSG_LOAD_PRESET_RUNE_REQ>({.loadIndex = place, .loadTwice = PlayerMgr::Instance().runePresetLoadIndex});
}

// ---- what the server says

void RunePresets::Saved(const MsgSavePresetRuneRsp& answer)
{
    PlayerMgr::Instance().presetRune[answer.presetRune->index] = answer.presetRune;
    onChanged();
}

void RunePresets::Renamed(const MsgUpdatePresetRuneNameRsp& answer)
{
    auto& known = PlayerMgr::Instance().presetRune;
    if (const auto preset = known.find(answer.index); preset != known.end()) preset->second.soltName = answer.name;
    onChanged();
}

void RunePresets::Unlocked(const MsgUnlockPresetRuneRsp& answer)
{
    PlayerMgr::Instance().runePresetTotalIndex = answer.totalIndex;
    onChanged();
}

// Puts the runes on the hero for which they were requested, even if another hero is selected now.
void RunePresets::Loaded(const MsgLoadPresetRuneRsp& answer)
{
    PlayerMgr::Instance().runePresetLoadIndex = answer.loadTwice;
    const RunePreset& preset = answer.preset;
    const auto wanted = s_loading->extract(preset.index);
    if (wanted.empty() || preset.runeId.empty()) return;
    if (!RuneSnapshot::Mine().WearExactly(preset.runeId, wanted.mapped()))
        Toast("RUNE/PRESET_CANNOT_GET_RUNE", MessageType::Warning);
    onChanged();
}

// ---- one of them

void UIRunePresetItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::slotName, &Self::powerChange, &Self::slotItems>();
    type.Button<&Self::btnRename>(&Self::Rename);
    type.Button<&Self::btnSave>(&Self::Save);
    type.Button<&Self::btnLoad>(&Self::Load);
    type.Text<&Self::btnSave>("RUNE/SAVE");
    type.Text<&Self::btnLoad>("RUNE/PUT_ON");
}

void UIRunePresetItem::Created()
{
    slotItems->SetRoom({740, 116});
    slotItems->perLine = 6;
}

bool UIRunePresetItem::Show(const RunePreset& preset)
{
    m_place = preset.index;
    slotName->SetText(RunePresets::NameOf(preset));
    const std::vector<Rune> runes = RunePresets::RunesOf(preset);
    const auto* dialog = GetObject().GetAbove<GameDialogRunePreset>(true);
    const auto hero = dialog ? Me().Get<HeroMgr>().Find(dialog->Hero()) : nullptr;
    const bool hasPower = hero && !runes.empty();
    powerChange->GetObject().SetActive(hasPower);
    slotName->GetObject().SetLocalPosition({slotName->GetObject().LocalPosition().x, hasPower ? 10.0f : 0.0f, 0});
    if (hero) {
        MemHero then = hero->info;
        then.runes = runes;
        powerChange->SetText(PowerChange(EvaluateHeroPower(then) - EvaluateHeroPower(hero->info)));
    }
    std::vector<UIRuneRow> places;
    if (!runes.empty())
        for (const UIRuneSlot& slot : UISlotRuneItem::Of(runes)) places.push_back(slot.worn.value_or(UIRuneRow()));
    slotItems.Show(std::move(places));
    btnRename->GetObject().SetActive(!runes.empty());
    btnLoad->GetObject().SetActive(!runes.empty());
    return true;
}

// ---- all of them

void GameDialogRunePreset::Describe(Type<Self>& type)
{
    type.Parts<&Self::runePresetGrid>();
    type.Text<&Self::dialogTitle>("RUNE/PRESET_TITLE");
    type.Button<&Self::btnUnlock>(&Self::Unlock);
    type.Button<&Self::btnClose>(&Self::Close);
    type.On(SaveRunePreset_, &Self::Save);
    type.On(LoadRunePreset_, &Self::LoadWanted);
    type.On(RenameRunePreset_, &Self::RenameWanted);
}

void GameDialogRunePreset::Created()
{
    runePresetGrid->perLine = 1;
    On(RunePresets::onChanged, &Self::Refresh);
}

void GameDialogRunePreset::Refresh()
{
    const bool hasRoom =
        std::ranges::any_of(RunePresets::All(), [](const RunePreset& one) { return RunePresets::RunesOf(one).empty(); });
    const bool canUnlock = RunePresets::CanUnlock() && !hasRoom;
    btnUnlock->GetObject().SetActive(canUnlock);
    runePresetGrid->SetRoom({1376, canUnlock ? 660 : 760}); // without the button, the list has its place
    if (Object* sets = GetObject().Child("sets")) sets->SetLocalPosition({0, canUnlock ? 26 : -24, 0});
    runePresetGrid.Show(RunePresets::All(), {.keepPlace = true});
    btnUnlock->SetText(Text("RUNE/UNLOCK_MORE", {std::to_string(RunePresets::UnlockPrice().amount)}));
}

Process GameDialogRunePreset::Save(int place)
{
    const std::string hero = Info().hero;
    if (RunePresets::WouldReplace(place, hero) && !co_await Ask("RUNE/PRESET_OVERWRITE_TITLE", "RUNE/PRESET_OVERWRITE_TEXT"))
        co_return;
    RunePresets::Save(place, hero);
}

Process GameDialogRunePreset::Load(int place)
{
    const std::string hero = Info().hero;
    if (!co_await RunePresets::MayLoad(place, hero)) co_return;
    const Text taken = RunePresets::TakenFrom(place, hero);
    if (!taken.IsEmpty() && !co_await Ask(RunePresets::NameOf(Find(place)), taken)) co_return;
    RunePresets::Load(place, hero);
    Reply(true);
}

Process GameDialogRunePreset::Rename(int place)
{
    const auto name = co_await kelmor::Show(
        UIPresetNameInfo{.defaultText = Find(place).soltName, .title = "RUNE/POP_TITLE", .keepsBlanks = true});
    if (name) Send<MSG_UPDATE_PRESET_RUNE_NAME_REQ>({.index = place, .name = *name});
}

Process GameDialogRunePreset::Unlock()
{
    const auto turn = m_unlocking.Take(); // the next one costs more
    if (turn && co_await AskToPay(RunePresets::UnlockPrice(), "RUNE/UNLOCK_MORE_TITLE", "RUNE/UNLOCK_MORE_CONTENT"))
        co_await m_unlocking.Call<MSG_UNLCOK_RUNE_PRESET_REQ>({.totalIndex = RunePresets::Places()});
}

} // namespace kelmor
