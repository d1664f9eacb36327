#pragma once

#include "proto/player.pb.h"

#include <array>
#include <functional>
#include <vector>

// The whole state of the player, as the server tells it after log-in and whenever the client has to begin anew. Each feature
// fills its own places; they come in one fixed order, because later ones read what earlier ones have set.
//     game.playerData.At(LoadStep::Heroes, [](Player& player, MsgPlayerDataRsp& data) {
//         player.Get<HeroMgr>().Replace(std::move(data.heroInfo));
//     });
//     game.playerData.IfPresent(LoadStep::Name, &MsgPlayerDataRsp::name, &Player::SetName);
namespace kelmor
{

class Player;

enum class LoadStep
{
    // who it is
    Name,
    HasSetName,
    NameCost,
    Exp,
    Title,
    Level,
    Portrait,
    PortraitFrame,
    Gems,
    FoodTime, // since when food is being produced, and so on
    PvpTicketTime,
    WarTokenTime,
    TournamentTokenTime,
    AllianceReputation,
    Merchants,
    InitialTimeZone,
    RuneSlots,
    Alliance,
    WorldChannel,

    // what goes on
    Quests,
    Seasons,
    Rating,
    LeaderBoard,
    Leagues,
    Siege,
    PassTime,

    // what they own
    Resources,
    Buildings, // they listen for the player's level from here on
    Heroes,    // and the teams made of them
    Defenders,
    FortuneTeller,
    CampaignHistory,
    Settings,
    UserTimeZone, // one of the settings
    ServerTime,
    Items, // and runes
    Crusader,
    Dungeons,
    Opponents,
    Production, // since then, by the clock and the times above
    DailyLogin,
    DailyRewardTable,
    Buffs, // and the free chest
    CampaignTriggers,
    VipLevel, // and the server group
    CashSpent,
    Towers,
    Troops,
    AbTests,
    Events,

    // all of the above stands: who shows it hears of it
    Changed,
    UserInfo, // for analytics
    Behaviour,
    ResourceBar,

    // the rest
    DailyChallenge,
    Frames, // and icons
    HeroPackages,
    TeamPresets,
    BlackList,
    LikedTwice,
    Friends,
    RunePresets,
    TeamPresetUnlock,
    CityTheme,
    AllianceWarStart,
    FirstPurchase,
    PurchaseRecords,
    LevelPackages,
    MysteryPoints,
    DoubleDrop,
    SyntheticEvents,
    FreeUnassign,
    Holiday,
    RankTime,
    Notice,
    RecruitTime,
    AutoChessHeroes,
    AutoChessTutorial,
    AutoChessHeroTime,
    Guinness,
    Idle,
    End
};

class PlayerDataSteps
{
public:
    PlayerDataSteps(); // with the places that concern no feature

    using Data = proto::MsgPlayerDataRsp;
    using Work = std::function<void(Player&, Data&)>;

    // Several at one place come in the order of registration.
    void At(LoadStep place, Work work) { m_places[std::size_t(place)].push_back(std::move(work)); }

    // A field of the data into a member of the player, or through a method. An absent field reads as 0 or empty.
    template <class Field, class Member>
    void Always(LoadStep place, Field Data::* field, Member Player::* member)
    {
        At(place, [=](Player& player, Data& data) { Put(player, member, data.*field); });
    }
    template <class Field, class Member>
    void IfPresent(LoadStep place, Field Data::* field, Member Player::* member)
    {
        At(place, [=](Player& player, Data& data) {
            if ((data.*field).Has()) Put(player, member, data.*field);
        });
    }
    template <class Field, class Member>
    void IfAny(LoadStep place, Field Data::* field, Member Player::* member)
    {
        At(place, [=](Player& player, Data& data) {
            if (!(data.*field).empty()) Put(player, member, data.*field);
        });
    }

    // A step that fails is logged, and the others run.
    void Run(Player& player, Data& data) const;
    void Run(LoadStep place, Player& player, Data& data) const;
    // The server's news of single values, MSG_GAME_DATA_UPDATE_NTY: only the places of those that came, and then whoever
    // shows them. What has no place (statistics, mail, broadcasts, the daily buff) is for whoever keeps it.
    void Run(Player& player, const proto::GameDataSync& news) const;

private:
    // The player is only known to whoever fills a place.
    template <class ThePlayer, class Member, class Field>
    static void Put(ThePlayer& player, Member ThePlayer::* member, Field& field)
    {
        if constexpr (std::is_function_v<Member>)
            (player.*member)(Value(field));
        else
            player.*member = Value(field);
    }
    static std::string Value(proto::Opt<std::string>& text) { return text; }
    template <class T>
    static T Value(proto::Opt<T>& field)
    {
        if constexpr (std::is_class_v<T>)
            return std::move(field.Make());
        else
            return field;
    }
    template <class T>
    static T&& Value(T& plain)
    {
        return std::move(plain);
    }

    std::array<std::vector<Work>, std::size_t(LoadStep::End)> m_places;
};

} // namespace kelmor
