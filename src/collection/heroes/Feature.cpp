#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDef.h"
#include "collection/units/UseItem.h"
#include "config/Spreadsheet.h"
#include "core/Ask.h"
#include "core/Game.h"
#include "core/Refuse.h"
#include "core/Starts.h"
#include "core/TutorialUtility.h"
#include "net/Answers.h"
#include "net/Send.h"
#include "player/Player.h"
#include "player/PlayerData.h"
#include "player/PlayerTables.h"
#include "ui/Things.h"

namespace kelmor
{
using namespace proto;

namespace
{
// ---- elixirs

int RoomForElixirs(const ItemDef& item, std::string_view id)
{
    const auto hero = Me().Get<HeroMgr>().Find(id);
    const bool canRise = hero && hero->info.level < Me().Level();
    const bool isLast = !canRise && Me().Level() >= PlayerTables::kMostLevels; // no further level can come
    const int count = isLast ? 0 : ItemsFor(Me().Get<HeroMgr>().RoomForExp(id), item.exp, canRise);
    if (count < 1) Toast("ERROR/HERO_REACH_MAX_LEVEL", MessageType::Warning);
    return count;
}
void Drink(const ItemDef& item, std::string_view id, int count) { Me().Get<HeroMgr>().AddExp(id, item.exp * count); }
void TellOfElixirs(const ItemDef& item, std::string_view id, int count)
{
    const auto hero = Me().Get<HeroMgr>().Find(id);
    if (!hero) return;
    const int exp = item.exp * count;
    Send<MSG_HERO_EXP_REQ>({.hero = hero->info.id,
                            .exp = exp,
                            .levelUp = hero->info.level,
                            .sources = {{.type = ExpSourceItem, .itemId = item.id, .exp = exp, .itemCount = count}}},
                           Ahead);
}

// ---- stones that count as any hero's, or as any of one people

bool IsWildStoneFor(const ItemDef& item, const HeroDef& hero)
{
    return ItemMgr::IsHeroWildcard(item) || (!hero.Race.empty() && item.id == HeroMgr::GetWildStoneByRace(hero.Race));
}
bool IsAnybodysStone(const ItemDef& item)
{
    if (item.IsProprietaryWildcard()) return true;
    return item.IsWildcard() &&
           std::ranges::any_of(HeroMgr::AllHeroDef(), [&](const HeroDef& hero) { return IsWildStoneFor(item, hero); });
}
bool IsStoneFor(const ItemDef& item, std::string_view id)
{
    const HeroDef* def = HeroMgr::GetDef(id);
    const HeroProprietaryStoneInfo* people = HeroMgr::GetHeroProStoneInfo(item.id);
    return def && def->type != TOWER &&
           (IsWildStoneFor(item, *def) || (people && !people->raceId.empty() && people->raceId == def->Race));
}
// Stones for the hero's next star, or to call the hero.
int RoomForStones(const ItemDef&, std::string_view id)
{
    const HeroDef* def = HeroMgr::GetDef(id);
    const auto hero = Me().Get<HeroMgr>().Find(id);
    const int needed = !def                      ? 0
                       : hero && hero->IsReady() ? HeroMgr::GetStarNeed(hero->info.star + 1)
                                                 : HeroMgr::GetStarUnlockNeed(def->defaultStarRating);
    const int room = needed - Me().ItemCount(ItemMgr::GetHeroStoneId(id));
    if (room < 1) Toast("HERO/STONES_ENOUGH", MessageType::Warning);
    return std::max(room, 0);
}
} // namespace

const Feature heroes = [](Game& game) {
    HeroMgr::Heroes::OnChanged.Add(&HeroMgr::Announce);
    game.uses.Add({.item = [](const ItemDef& item) { return item.IsExpItem() && item.exp > 0; },
                   .on = UnitKind::Hero,
                   .room = &RoomForElixirs,
                   .apply = &Drink,
                   .send = &TellOfElixirs});
    game.uses.Add({.item = &IsAnybodysStone,
                   .on = UnitKind::Hero,
                   .isScarce = true,
                   .fits = &IsStoneFor,
                   .room = &RoomForStones,
                   .apply = &TurnIntoStones,
                   .send = &TellOfStones});
    game.answers.On(
        MSG_UNLOCK_CMD_RSP, +[](const MsgUnlockCmdRsp& news) {
            Me().Get<HeroMgr>().UpdateHero(*news.hero, HeroChange::UnlockCmdAbility, &MemHero::commander);
        });
    game.starts.Add("HeroMgr", &HeroMgr::LoadFromDesignSheets);
    TutorialUtility::NamesOfPlayer().heroInTeam = [](int place, std::string_view name) {
        const auto type = Spreadsheet::ParseContainEnum(name, BattleTeam_Campaign);
        const BattleTeamSettings* team = Me().Get<HeroMgr>().FindTeam(type);
        const bool isThere = team && place >= 1 && place <= std::ssize(team->heroes);
        const HeroDef* hero = isThere ? HeroMgr::GetDef(team->heroes[static_cast<std::size_t>(place - 1)].id) : nullptr;
        return hero ? HeroMgr::GetTorsoModel(*hero, 0) : std::string();
    };
    game.playerData.At(LoadStep::Heroes, [](Player& player, MsgPlayerDataRsp& data) {
        HeroMgr& heroes = player.Get<HeroMgr>();
        heroes.Load(std::move(data.heroInfo));
        heroes.ReplaceTeams(data.battleTeam);
    });
    game.answers.On(
        MSG_HERO_POWER_CHANGED_NTY,
        +[](const MsgHeroPowerChangedNty& news) { Me().Get<HeroMgr>().UpdateHeroPower(news.infos); });
    game.answers.On(
        MSG_HERO_COLORRANK_UPDATE_NTY, +[](const MsgHeroColorRankUpdateNty& news) {
            HeroMgr& heroes = Me().Get<HeroMgr>();
            const auto known = heroes.Find(news.memHero->id);
            if (!known) return;
            const bool isHigher = news.memHero->colorRank > known->info.colorRank;
            heroes.UpdateHero({.info = *news.memHero}, isHigher ? HeroChange::ImproveQuality : HeroChange::Other);
        });
    game.answers.On(MSG_DEFENDER_TEAM_NTY, +[](const MsgDefenderTeamNty& news) { Me().defInfo = *news.defenders; });
    game.answers.OnError(MSG_HERO_LEVEL_ABILITY_REQ, [](ErrorCode error) {
        if (error != HERO_ABILITY_LEVEL_CANT_BEYOND_HERO_LEVEL) return Refuse(error);
        Toast("HERO/ABILITY_REACH_MAX_LEVEL", MessageType::Warning);
    });
};

} // namespace kelmor
