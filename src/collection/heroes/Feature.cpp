#include "collection/heroes/HeroMgr.h"
#include "core/Game.h"
#include "core/Starts.h"
#include "net/Answers.h"
#include "player/PlayerData.h"
#include "player/PlayerMgr.h"

namespace kelmor
{
using namespace proto;

namespace
{
HeroMgr* Mine()
{
    Player* player = PlayerMgr::GetLocalPlayer();
    return player ? &player->Get<HeroMgr>() : nullptr;
}
} // namespace

const Feature heroes = [](Game& game) {
    HeroMgr::Heroes::OnChanged.Add(&HeroMgr::Announce);
    game.starts.Add("HeroMgr", &HeroMgr::LoadFromDesignSheets);
    game.playerData.At(LoadStep::Heroes, [](Player& player, MsgPlayerDataRsp& data) {
        HeroMgr& heroes = player.Get<HeroMgr>();
        heroes.Load(std::move(data.heroInfo));
        heroes.ReplaceTeams(data.battleTeam);
    });
    game.answers.On(MSG_HERO_POWER_CHANGED_NTY, +[](const MsgHeroPowerChangedNty& news) {
        if (HeroMgr* heroes = Mine()) heroes->UpdateHeroPower(news.infos);
    });
    game.answers.On(MSG_HERO_COLORRANK_UPDATE_NTY, +[](const MsgHeroColorRankUpdateNty& news) {
        if (HeroMgr* heroes = Mine()) heroes->UpdateHero({.info = *news.memHero});
    });
};

} // namespace kelmor
