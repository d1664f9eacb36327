#include "collection/awakening/AwakeningMgr.h"

#include "assets/characters/CharacterDef.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDef.h"
#include "collection/items/Received.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "core/WorldNotice.h"
#include "engine/Find.h"
#include "engine/Preferences.h"
#include "engine/Text.h"
#include "net/Answers.h"
#include "net/PlayerMessage.h"
#include "player/Player.h"
#include "ui/tools/DebugConsoleMgr.h"

#include <algorithm>
#include <numeric>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kRank{"HeroAwakeningRank", 10}, kStar{"HeroAwakeningStar", 4}, kTrialHours{"AwakeningTrialLastHours", 168};
const Setting<bool> kShowWithoutShard{"ShowAwakenWhenNoScroll", true}, kTellTheWorld{"AwakenSuccessBoardCast", true};
const Setting<std::string> kScroll{"Scroll", "Scroll"}, kShard{"ScrollShard", "Shard"},
    kCounted{"AwakeningScrollShard", "Shard"};

struct State
{
    std::vector<AwakeningTrial> trials; // as last received
};
Session<State> s;

std::vector<const ItemDef*> ItemsOf(std::string_view heroId, const std::string& tag)
{
    std::vector<const ItemDef*> found;
    if (heroId.empty()) return found;
    for (const auto& [id, held] : Me().Items()) {
        const ItemDef* item = held.number > 0 && id.find(heroId) != id.npos ? ItemMgr::GetInfo(id) : nullptr;
        if (item && item->tag.find(tag) != item->tag.npos) found.push_back(item);
    }
    return found;
}
} // namespace

// ---- rules

bool AwakeningMgr::ShowAwakenWhenNoShard() { return kShowWithoutShard; }

bool AwakeningMgr::CanShowAwakening(int colorRank, int star) { return colorRank >= kRank && star >= kStar; }

bool AwakeningMgr::CanAwakening(std::string_view heroId, std::string_view type, bool allowZeroShard)
{
    const HeroMgr::Entry hero = Me().Get<HeroMgr>().Find(heroId);
    if (!hero || !CanShowAwakening(hero->info.colorRank, hero->info.star)) return false;
    const ResAwakening* row = GetAwakeningRes(heroId, type);
    if (!row) return false;
    return IsInAwakeningTrialProgress(heroId) || Me().ItemCount(row->awakeningScroll) > 0 || hero->info.awakening.Has() ||
           !GetScrollShard(heroId).empty() || (allowZeroShard && ShowAwakenWhenNoShard());
}

bool AwakeningMgr::CanAwakening(std::string_view heroId, bool allowZeroShard)
{
    return std::ranges::any_of(AwakeningInfoList(), [&](const ResAwakeningInfo& type) {
        return CanAwakening(heroId, type.awakeningType, allowZeroShard);
    });
}

bool AwakeningMgr::IsCompleteAwakeningTrial(std::string_view heroId, std::string_view type)
{
    const HeroMgr::Entry hero = Me().Get<HeroMgr>().Find(heroId);
    return hero && Contains(hero->info.awakening->awakenings, type);
}

// ---- scrolls and shards

std::vector<const ItemDef*> AwakeningMgr::GetScroll(std::string_view heroId) { return ItemsOf(heroId, kScroll); }
std::vector<const ItemDef*> AwakeningMgr::GetScrollShard(std::string_view heroId) { return ItemsOf(heroId, kShard); }

std::string AwakeningMgr::GetBestScroll(std::string_view heroId)
{
    const auto scrolls = GetScroll(heroId);
    const auto best = std::ranges::max_element(scrolls, {}, [](const ItemDef* scroll) {
        const ResAwakening* row = FindAwakening(&ResAwakening::awakeningScroll, scroll->id);
        return GetAwakeningPriority(row ? row->awakeningType : "");
    });
    return best == scrolls.end() ? std::string() : (*best)->id;
}

std::vector<AwakeningMgr::ShardStat> AwakeningMgr::GetScrollShardStats(std::string_view heroId, bool allowZeroShard)
{
    const auto shards = ItemsOf(heroId, kCounted);
    std::vector<ShardStat> stats;
    for (const ResAwakeningInfo& info : AwakeningInfoList()) {
        ShardStat stat{.type = info.awakeningType};
        for (const ItemDef* shard : shards)
            if (ToUpper(shard->id).find(stat.type) != std::string::npos) stat.count += Me().ItemCount(shard->id);
        if (stat.count > 0 || (allowZeroShard && ShowAwakenWhenNoShard())) stats.push_back(std::move(stat));
    }
    return stats;
}

// ---- trials

const AwakeningTrial* AwakeningMgr::GetAwakeningTrialById(std::string_view awakeningId)
{
    return FindIn(s->trials, awakeningId, &AwakeningTrial::awakeningId);
}

const AwakeningTrial* AwakeningMgr::GetAwakeningTrial(std::string_view heroId)
{
    return FindIn(s->trials, [&](const AwakeningTrial& one) {
        const ResAwakening* row = FindAwakening(&ResAwakening::awakeningId, one.awakeningId);
        return row && row->heroId == heroId;
    });
}

Deadline AwakeningMgr::EndOf(const AwakeningTrial& trial)
{
    constexpr std::int64_t kHour = 3600;
    return Deadline::At(trial.startTime + kTrialHours * kHour);
}

bool AwakeningMgr::IsInAwakeningTrialProgress(std::string_view heroId)
{
    const AwakeningTrial* trial = GetAwakeningTrial(heroId);
    return trial && !EndOf(*trial).HasPassed();
}

float AwakeningMgr::GetAwakeningProgress(const AwakeningTrial& trial)
{
    const ResAwakening* row = FindAwakening(&ResAwakening::awakeningId, trial.awakeningId);
    const ResAwakeningTrial* place = row ? GetAwakeningTrialRes(row->bossId) : nullptr;
    const int health = place && s_bossHealth ? s_bossHealth(place->EncounterId()) : 0;
    if (health < 1) return 0;
    const float lost = std::accumulate(trial.casualities.begin(), trial.casualities.end(), 0.0f,
                                       [](float sum, const auto& boss) { return sum + static_cast<float>(boss.casualty); });
    return lost / static_cast<float>(health);
}

void AwakeningMgr::OpenTrial(std::string_view awakeningId)
{
    SwitchIn(ContextNodeType::Trial, {key::AwakeningId = std::string(awakeningId)});
}

// ---- the look

std::string AwakeningMgr::GetAwakeningDisplayed(const MemHero& hero)
{
    return Preferences::Has(HideKey(hero.id)) ? std::string() : SelectedAwakening(hero);
}

// ---- requests

Outcome<Answer> AwakeningMgr::AwakeningShardUnlockReq(std::string_view heroId, std::string_view type)
{
    return Send<MSG_SHARD_UNLOCK_SCROLL_REQ>({.shard = ScrollShardData{.heroId = heroId, .type = type}});
}
Outcome<Answer> AwakeningMgr::TriggerAwakening(std::string_view awakeningId)
{
    return Send<MSG_HERO_AWAKENING_START_REQ>({.awakeningId = awakeningId});
}
Outcome<Answer> AwakeningMgr::RefreshAwakeningTrial() { return Send<MSG_HERO_AWAKENING_UPDATE_REQ>(); }

void AwakeningMgr::AwakeningSelectReq(std::string_view heroId, std::string_view type)
{
    const HeroMgr::Entry hero = Me().Get<HeroMgr>().Find(heroId);
    if (!IsCompleteAwakeningTrial(heroId, type))
        LogWarning("Can't find awakening in hero awakenings! {}--{}", heroId, type);
    else if (SelectedAwakening(hero->info) != type)
        Send<MSG_HERO_AWAKENING_SELECT_REQ>({.selected = type, .heroId = heroId});
}

// ---- answers

void AwakeningMgr::HandleOnAwakeningTrialRsp(const MsgHeroAwakeningUpdateRsp& news)
{
    s->trials = news.trials;
    OnAwakeningUpdated();
}

void AwakeningMgr::HandleAwakeningSuccess(const MsgHeroAwakeningSuccessRsp& news)
{
    const std::string type(news.awakeningType);
    Me().Get<HeroMgr>().HeroAwakening(news.heroId, *news.heroData, type);
    if (!type.empty() && kTellTheWorld)
        SendWorldNotify("awaken_success", {news.heroId, type, Me().Name(), std::to_string(Me().Level())});
}

void AwakeningMgr::HandleHeroAwakeningSelect(const MsgHeroAwakeningSelectNty& news)
{
    if (!IsCompleteAwakeningTrial(news.heroId, news.selected)) return;
    Hero hero = *Me().Get<HeroMgr>().Find(news.heroId);
    hero.info.awakening.Make().selected = news.selected;
    Me().Get<HeroMgr>().UpdateHero(std::move(hero));
}

const Feature awakening = [](Game& game) {
    CharacterDef::s_awakeningEffect = [](std::string_view type) {
        const ResAwakeningInfo* row = GetAwakeningInfo(type);
        return row ? row->awakeningFx : std::string();
    };
    game.answers.On(MSG_SHARD_UNLOCK_SCROLL_RSP, [](const MsgUnlockScrollRsp& answer) {
        ReceivedThings::ChestGetAwakeningScroll(std::string(answer.scroll));
    });
    game.answers.On(MSG_HERO_AWAKENING_START_RSP, &AwakeningMgr::HandleOnAwakeningTrialRsp);
    game.answers.On(MSG_HERO_AWAKENING_UPDATE_RSP, &AwakeningMgr::HandleOnAwakeningTrialRsp);
    game.answers.On(MSG_HERO_AWAKENING_SUCCESS_RSP, &AwakeningMgr::HandleAwakeningSuccess);
    game.answers.On(MSG_HERO_AWAKENING_SELECT_RSP, &AwakeningMgr::HandleHeroAwakeningSelect);
};

// The player is loaded anew behind it.
const ConsoleCommand sleepAgain{"unawakened", "HC007: he has never awakened", [](const ConsoleCommand::Words& words) {
                                    DebugConsoleMgr::ForwardToServer("unawakened", words, "id=" + Me().UserId() + "/");
                                    PlayerMessage::SendPlayerDataReq(-1);
                                }};

} // namespace kelmor
