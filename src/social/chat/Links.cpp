#include "alliance/AllianceMgr.h"
#include "battle/flow/CombatMgr.h"
#include "battle/report/Sharing.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroTables.h"
#include "collection/heroscreen/HeroDialogs.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "core/Ask.h"
#include "engine/Engine.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/events/PromoCodeMgr.h"
#include "player/PlayerMgr.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/ChatReplays.h"
#include "social/chat/ChatSetting.h"
#include "social/chat/ChatWords.h"
#include "ui/GameUI.h"
#include "ui/UIUtility.h"

#include <utility>

// Links that the game posts in the chat, and the actions of a tap. Their values come from other clients and are always checked.
namespace kelmor
{
using namespace proto;

namespace
{
std::string HeroName(const std::string& id)
{
    const HeroDef* hero = HeroTables::GetDef(id);
    return hero ? Localisation::Get(hero->DisplayName) : "";
}

// ---- heroes: id, stars, player, text, four abilities, level

Text HeroWords(const ChatLine& line)
{
    const std::string hero = HeroName(line.Value(0)), key = line.Value(3);
    if (hero.empty() || !key.starts_with("MSG_HERO_")) return {};
    const std::string name = line.Value(2), level = line.Value(8);
    return Text(key, {level.empty() ? name : WithLevel(name, level), hero, KUtility::GetStarString(line.Number(1))});
}

void ShowHero(const ChatLine& line)
{
    if (!HeroTables::DefExists(line.Value(0)) || GameUI::IsDialogOpened("HeroPreview")) return;
    std::array<int, 4> abilities{};
    for (std::size_t i = 0; i < abilities.size(); ++i) abilities[i] = std::clamp(line.Number(4 + i), -1, 200);
    ShowHeroPreview(line.Value(0), std::clamp(line.Number(1), 0, 7), abilities);
}

bool HidesHeroes(const ChatLine&) { return !ChatSetting::IsUnlockHeroMessageEnabled(); }
const ChatLink hero{"hero", {.least = 4, .words = &HeroWords, .tapped = &ShowHero, .isHidden = &HidesHeroes, .isNotice = true}};

// ---- awakenings: hero, kind, player, level

Text AwakeningWords(const ChatLine& line)
{
    const std::string name = HeroName(line.Value(0));
    const ResAwakeningInfo* kind = GetAwakeningInfo(line.Value(1));
    if (name.empty() || !kind) return {};
    return Text("AWAKENING/AWAKEN_SUCCESS_BOARDCAST",
                {WithLevel(line.Value(2), line.Value(3)), name, Localisation::Get(kind->awakenLoc)});
}
const ChatLink awakening{"awaken_success", {.least = 4, .words = &AwakeningWords, .isNotice = true}};

// ---- fights that can be watched

} // namespace

// A separate object, because a question needs an owner that isn't closed meanwhile.
class ChatReplays : public Singleton<ChatReplays>
{
    PLAIN_COMPONENT(ChatReplays)
    Process Watch(std::int64_t battle)
    {
        if (co_await Ask("DAILYCHALLENGE/REPLAY", "DAILYCHALLENGE/REPLAY_CONTEXT"))
            CombatMgr::Instance().RequestCombatReplay(battle, RM_InstantReplay, {}, true);
    }
};

void AskToWatch(std::int64_t battle) { ChatReplays::Instance().Watch(battle); }

Text WithPrefix(int prefix, const Text& news)
{
    const std::string* words = Localisation::Find("DAILYCHALLENGE/SHARE_CONTEXT_PREFEX_" + std::to_string(prefix));
    return words ? Text::Plain(*words + " " + news.Shown()) : news;
}

void WatchFromChat(std::string_view battle)
{
    if (const auto id = Parse<std::int64_t>(battle))
        AskToWatch(*id);
    else
        Toast(Text::Plain("Unable to get replay info!"), MessageType::Error);
}

namespace
{
void Watch(const ChatLine& line) { WatchFromChat(line.Value(0)); }

// Battle, mode, its place; of a player's own daily challenge also player, level, prefix and the enemies' power.
Text FoughtWords(const ChatLine& line)
{
    if (line.Number(1) == BATTLE_MODE_ALLIANCE_WAR) return Text::Plain(line.Value(2));
    const std::string name = NameInChat(static_cast<BattleMode>(line.Number(1)), line.Value(2));
    const int prefix = line.Number(5);
    if (prefix < 1 || line.values.size() < 7) return Text("HISTORY/INSTANT_SHARE", {name});
    return WithPrefix(prefix, Text("DAILYCHALLENGE/SHARE_CONTEXT_OWN",
                                   {WithLevel(line.Value(3), line.Value(4)), name, UIUtility::StatsFormat(line.Number(6))}));
}
// A won daily challenge has more values than a battle that a player has shared, which is always shown.
const Setting<int> kVictoryParts{"DailyChallengeInstantReplayParamsCount", 8}; // with the link's type
bool HidesVictories(const ChatLine& line)
{
    return std::cmp_equal(line.values.size() + 1, *kVictoryParts) && !ChatSetting::IsVictoryMessageEnabled();
}

const ChatLink fought{"instant_replay", {.least = 3, .words = &FoughtWords, .tapped = &Watch, .isHidden = &HidesVictories}};
const ChatLink blessing{"blessing", {.least = 2, .words = [](const ChatLine& line) { return Text::Plain(line.name); }}};

// ---- alliances: an advertisement is (text, entry, alliance), an invitation (player, text, alliance, entry)

const char* Door(const std::string& kind)
{
    return kind.find('A') != kind.npos ? "ALLIANCE/APPLY" : kind.find('J') != kind.npos ? "ALLIANCE/JOINUS" : nullptr;
}

// An older client may have written a ":" into its cry.
Text RecruitWords(const ChatLine& line)
{
    const char* door = Door(line.values[line.values.size() - 2]);
    if (!door) return {};
    const std::string cry = Join(std::vector(line.values.begin(), line.values.end() - 2), ":");
    return Text::Ready(Text("ALLIANCE/MESSAGETYPE").Shown() + " " +
                       Text(door, {'"' + cry + "\" (" + line.values.back() + ")."}).Shown());
}
Text InviteWords(const ChatLine& line)
{
    const char* door = Door(line.Value(3));
    return door ? Text(door, {line.Value(0) + " " + line.Value(1) + " " + line.Value(2) + "."}) : Text();
}

void Join(const std::string& alliance)
{
    const BuildingInst* hall = BuildingBehavior::Instance().GetInst(BUILDING_ALLIANCE);
    if (hall && hall->IsClosed()) return Toast("ERROR/ALLIANCE_LOCKED", MessageType::Warning);
    if (!alliance.empty()) AllianceMgr::OpenAllianceJoinWithSearch(alliance);
}
void JoinRecruiter(const ChatLine& line) { Join(line.values.back()); }
void AcceptInvitation(const ChatLine& line) { Join(line.Value(2)); }
bool HidesRecruiters(const ChatLine&) { return !ChatSetting::IsAllianceRecruitEnabled(); }

const ChatLink recruit{"recruit", {.least = 3, .words = &RecruitWords, .tapped = &JoinRecruiter, .isHidden = &HidesRecruiters}};
const ChatLink invitation{"alliance_invite",
                          {.least = 4, .words = &InviteWords, .tapped = &AcceptInvitation, .isYellow = true}};

// ---- codes: player's id, code, uses, player's name, item; rewards of a code: player, item, count

const Setting<std::string> kNormalCode{"ThanksgivingCodeNormalTag", "_Normal"};
const Setting<int> kCodeStays{"ThanksgivingCodeDisappearTime", 300}, kItemStays{"ReceivedRareItemDisappearTime", 300};
const Setting<float> kCodeFades{"ThanksgivingCodeDisappearAnimTime", 1}, kItemFades{"ReceivedRareItemDisappearAnimTime", 1};

Text CodeWords(const ChatLine& line)
{
    const std::string item = line.Value(4);
    const char* key = item.find(*kNormalCode) != item.npos ? "GET_GIFTBOX_1"
                      : item.find("_Rare") != item.npos    ? "GET_GIFTBOX_2"
                                                           : nullptr;
    return key ? Text(key, {line.Value(3)}) : Text();
}
Text ItemWords(const ChatLine& line)
{
    const std::string* item = Localisation::Find(line.Value(1));
    return item ? Text("GIFTBOX_RECEIVED", {line.Value(0), *item, line.Value(2)}) : Text();
}
void Redeem(const ChatLine& line) { PromoCodeMgr::HandleUsePromoCodeReq(line.Value(1), proto::UPCS_CHAT); }
const ChatLink code{"thanksgiving_code",
                    {.least = 5,
                     .words = &CodeWords,
                     .tapped = &Redeem,
                     .stays = [](const ChatLine&) { return *kCodeStays; },
                     .fades = [] { return *kCodeFades; }}};
const ChatLink item{"received_rare_item",
                    {.least = 3,
                     .words = &ItemWords,
                     .stays = [](const ChatLine&) { return *kItemStays; },
                     .fades = [] { return *kItemFades; }}};

// ---- the chat itself

void MoveOn(const ChatLine& line) { ChatMgr::Instance().UpdateDomain(line.Value(0)); }
const ChatLink domain{"chat_domain", {.least = 1, .from = ChatSender::Service, .arrived = &MoveOn}};
} // namespace

} // namespace kelmor
