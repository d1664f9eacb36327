#pragma once

#include "proto/player.pb.h"

#include <array>
#include <functional>
#include <vector>

// Loads the player's whole state, which the server sends after log-in and whenever the client reloads it. Each feature
// registers steps for its own data. All steps run in the fixed order of LoadStep, because later ones use the results of earlier
// ones.
//     game.playerData.At(LoadStep::Heroes, [](Player& player, MsgPlayerDataRsp& data) {
//         player.Get<HeroMgr>().Replace(std::move(data.heroInfo));
//     });
//     game.playerData.IfPresent(LoadStep::Name, &MsgPlayerDataRsp::name, &Player::SetName);
namespace kelmor
{

class Player;

enum class LoadStep
{
    // the clock, by which everything below counts
    PassTime,
    ServerTime,
    Settings,
    UserTimeZone, // one of the settings

    // identity
    Name,
    HasSetName,
    NameCost,
    Exp,
    Title,
    Level,
    Portrait,
    PortraitFrame,
    Gems,
    FoodTime, // start of the current food production; the next three are similar
    PvpTicketTime,
    WarTokenTime,
    TournamentTokenTime,
    AllianceReputation,
    Merchants,
    InitialTimeZone,
    RuneSlots,
    Alliance,
    WorldChannel,

    // progress
    Quests,
    Seasons,
    Rating,
    LeaderBoard,
    Leagues,
    Siege,

    // belongings
    Resources,
    Buildings, // from here on, buildings react to changes of the player's level
    Heroes,    // and the teams made of them
    Defenders,
    FortuneTeller,
    CampaignHistory,
    Items, // and runes
    Crusader,
    Dungeons,
    Opponents,
    Production, // adds what has been produced in the meantime, by the clock and the start times above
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

    // all data above is complete: update the display
    Changed,
    UserInfo, // for analytics
    Behaviour,
    ResourceBar,

    // everything else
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
    PlayerDataSteps(); // registers the steps that belong to no feature

    using Data = proto::MsgPlayerDataRsp;
    using Work = std::function<void(Player&, Data&)>;

    // Steps registered for the same place run in the order of registration.
    void At(LoadStep place, Work work) { m_places[std::size_t(place)].push_back(std::move(work)); }

    // These copy a field of the data into a member of the player, or pass it to a method. `Always` copies 0 or an empty value
    // if the field is missing.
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

    // Runs all steps. If a step throws, the error is logged and the others still run.
    void Run(Player& player, Data& data) const;
    void Run(LoadStep place, Player& player, Data& data) const;
    // Applies single values that the server sends in MSG_GAME_DATA_UPDATE_NTY: runs the steps for these values, then updates
    // the display. Values without a step (statistics, mail, broadcasts, the daily buff) are handled by their features.
    void Run(Player& player, const proto::GameDataSync& news) const;

private:
    // A template, because Player is incomplete here.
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
