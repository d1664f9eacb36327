#include "collection/heroes/HeroMgr.h"
#include "collection/runes/DialogRuneStatsRoll.h"
#include "collection/runes/RuneAttributes.h"
#include "collection/runes/RuneDialogs.h"
#include "collection/runes/RunePresets.h"
#include "collection/runes/RuneSnapshot.h"
#include "collection/runes/UIRunePopInfoPanel.h"
#include "collection/units/Favourites.h"
#include "core/Game.h"
#include "core/Happenings.h"
#include "core/TutorialUtility.h"
#include "engine/Numbers.h"
#include "net/Answers.h"
#include "player/Player.h"
#include "player/PlayerData.h"
#include "proto/collection.pb.h"

namespace kelmor
{
using namespace proto;

namespace
{
void TellOfWorn(Player::WornRunes& worn)
{
    for (const auto& hero : Me().Get<HeroMgr>().All())
        for (const Rune& rune : hero->info.runes) worn.emplace(rune.id, &rune);
}
void HeroHasChanged(const HeroMgr::Entry&, const HeroMgr::Entry&, HeroChange) { Me().WornRunesChanged(); }

void HeartHasChanged(const std::string& id) { RuneSnapshot::onUpdateRuneItems(Parse<int>(id).value_or(0)); }

void Came(const Rune& rune, const bool& isNew)
{
    if (!isNew) return;
    RuneGetHelper::NotifyGetRune(rune);
    Happened({.kind = GAME_EVENT_TYPE_GETRUNE, .id = RuneMgr::GetSetDef(rune.setSerial).set, .level = rune.star});
    RuneSnapshot::onUpdateRuneItems(rune.id);
}
void Left(const int& id) { RuneGetHelper::AddToOld(id, Me().GetRuneInHero().contains(id)); }

// The runes and slots to which the tutorial points.
void NameFirstRunes()
{
    const auto first = [] {
        const std::vector<UIRuneRow> rows = Me().Get<RuneSnapshot>().GetRuneItems();
        return rows.empty() ? Rune() : rows.front().rune;
    };
    TutorialUtility::Names& names = TutorialUtility::NamesOfPlayer();
    names.firstRune = [=] { return first().id ? std::to_string(first().id) : std::string(); };
    names.firstRuneSet = [=] { return first().id ? RuneMgr::GetSetDef(first().setSerial).set : std::string(); };
    names.firstRuneSlotOf = [](std::string_view id) {
        const auto hero = Me().Get<HeroMgr>().Find(id);
        return hero && !hero->info.runes.empty() ? std::to_string(hero->info.runes.front().slot) : std::string();
    };
}

// The appearance of runes in lists of things.
void RuneLook(Thing& thing, const GameThingInfo& info)
{
    thing.itemType = UIItemType::Rune;
    if (info.rune.Has()) {
        const Rune& rune = *info.rune;
        const RuneSetDef& set = RuneMgr::GetSetDef(rune.setSerial);
        const RuneLoc* look = rune.soulBind.Get().empty() ? RuneMgr::GetLoc(rune.colorRank) : &RuneMgr::GetBindLoc();
        thing.id = std::to_string(rune.id);
        thing.name = Text(set.name);
        thing.icon = set.iconStr;
        thing.heroStar = rune.star;
        thing.place = rune.slot;
        thing.colorRank = look ? look->frameRank : 0;
        thing.detail = std::make_shared<RuneDetail>(rune);
    } else if (const RuneGenTemplate* one = RuneMgr::GetRuneGenTemplate(thing.id)) {
        thing.name = Text(one->locTag);
        thing.icon = one->sets.size() == 1 ? RuneMgr::GetSetDef(one->sets.front()).iconStr : "icon_rune";
    }
}

void RuneGenLook(Thing& thing, const GameThingInfo&)
{
    const RuneGenTemplate* one = RuneMgr::GetRuneGenTemplate(thing.id);
    thing.name = one ? Text(one->locTag) : "GAMETHING/RUNE_GEN";
    thing.icon = "icon_quest_runes";
}

Text TellOfSet(const Thing& thing)
{
    if (const auto known = thing.detail.Record<RuneDetail>()) return RuneMgr::GetSetDef(known->rune.setSerial).longDesc;
    const RuneGenTemplate* one = RuneMgr::GetRuneGenTemplate(thing.id);
    return one && one->sets.size() == 1 ? Text(RuneMgr::GetSetDef(one->sets.front()).longDesc) : Text();
}

Tip Explain(const Thing& thing)
{
    const auto detail = thing.detail.Record<RuneDetail>();
    return detail ? Tip(UIRuneRow{detail->rune}) : Tip(thing);
}
} // namespace

const Feature runes = [](Game& game) {
    game.things.Add(GameRune, {.look = &RuneLook, .tip = &TellOfSet, .explain = &Explain});
    game.things.Add(GameRuneGen, {.look = &RuneGenLook, .tip = &TellOfSet});
    Tips::Add<UIRuneTips>();
    NameFirstRunes();
    game.dialogs.Add<UIRuneSellConfirmPanel>("RuneSell", {.prefab = "Game/dialog_runesell"}).sample = [] {
        SellRunes({1, 7, 8});
    };
    game.dialogs.Add<UIRuneUpgradeConfirmPanel>("RuneUpgrade", {.prefab = "Game/dialog_runeupgrade", .ofScreen = true}).sample =
        [] { Show(UIRuneUpgradeInfo{2}); };
    game.dialogs.Add<GameDialogRunePreset>("RunePreset", {.prefab = "Game/dialog_runepreset", .ofScreen = true}).sample = [] {
        Show(UIRunePresetsInfo{"HC001"});
    };
    game.dialogs
        .Add<DialogRuneStatsRoll>("RuneStatsRoll", {.priority = 90, .prefab = "Game/dialog_runestatsroll", .ofScreen = true})
        .sample = [] { Show(UIRuneStatRollInfo{.rune = 19, .index = 2}); };
    game.dialogs.Add<GameDialogRuneAttribute>("RuneAttribute").sample = [] { Show(UIRuneAttributesInfo{{"Health"}}); };
    game.playerData.At(LoadStep::Items, [](Player&, MsgPlayerDataRsp&) { RuneSnapshot::onUpdateRuneItems(0); });
    Player::OnWornRunesAsked.Add(&TellOfWorn);
    HeroMgr::Heroes::OnChanged.Add(&HeroHasChanged);
    FavoriteRuneMgr::All.onChanged.Add(&HeartHasChanged);
    Player::OnRuneAdded.Add(&Came);
    Player::OnRuneRemoved.Add(&Left);
    game.answers.On(
        MSG_RUNE_POWER_UP_RSP,
        +[](MsgRunePowerUpRsp& answer) { Me().Get<RuneSnapshot>().PowerUp(answer.id, std::move(answer.rune.Make())); });
    game.answers.On(
        MSG_COST_RUNE_UPDATE, +[](const MsgRuneUpdate& news) {
            Me().RemoveRune(news.id);
            RuneSnapshot::onUpdateRuneItems(news.id);
        });
    game.answers.On(
        MSG_RUNE_SOUL_BIND_RSP, +[](MsgRuneSoulBindRsp& answer) {
            Me().Get<RuneSnapshot>().ReplaceRune(answer.heroId, answer.runeId, std::move(answer.rune.Make()));
        });
    game.answers.On(
        MSG_RUNE_SOUL_UNBIND_RSP, +[](MsgRuneSoulUnbindRsp& answer) {
            Me().Get<RuneSnapshot>().ReplaceRune(answer.heroId, answer.runeId, std::move(answer.rune.Make()));
        });
    game.answers.On(
        MSG_RUNE_STAT_ROLL_RSP, +[](MsgRuneStatRollRsp& answer) { // until the player has chosen, the rune stays as it was
            if (answer.result && answer.rune.Has())
                Me().Get<RuneSnapshot>().ReplaceRune(answer.rune->soulBind, answer.rune->id, *answer.rune);
        });
    game.answers.On(
        MSG_RUNE_UPDATE, +[](MsgRuneUpdate& news) {
            if (news.rune.Has()) Me().Get<RuneSnapshot>().Hear(news.id, news.rune.Make());
        });
    game.answers.On(MSG_SAVE_PRESET_RUNE_RSP, &RunePresets::Saved);
    game.answers.On(MSG_UPDATE_PRESET_RUNE_NAME_RSP, &RunePresets::Renamed);
    game.answers.On(MSG_UNLCOK_RUNE_PRESET_RSP, &RunePresets::Unlocked);
    game.answers.On(MSG_LOAD_PRESET_RUNE_RSP, &RunePresets::Loaded);
};

} // namespace kelmor
