#include "battle/abilities/TargetShapes.h"
#include "tests/battle/AbilityField.h"

namespace kelmor
{
namespace
{
using namespace proto;
using testing::ElementsAre;
using testing::IsEmpty;

class TargetShapesTest : public AbilityField
{
protected:
    // Three rows on each side; the names contain the place: f1 is a friend in row 1, e2b an enemy behind e2.
    TargetShapesTest()
    {
        for (const char* name : {"f1", "f2", "f3", "f2b", "e1", "e2", "e3", "e2b", "e4"}) {
            const std::string_view place = name;
            fighters[name] =
                &Place(place[0] == 'f' ? TEAM_FRIEND : TEAM_ENEMY, place[1] - '0', place.ends_with('b') ? 1 : 0, name);
        }
    }

    std::vector<std::string> Pick(const AbilityDataPayload& row, std::vector<std::string> targeted = {})
    {
        AbilityPayload payload{.ability = &AbilityData::GetAbilityData("Strike"),
                               .row = &row,
                               .Owner = fighters["f2"],
                               .PrimaryTarget = fighters["e2"]};
        for (const std::string& name : targeted) payload.TargetedArmies.push_back(fighters[name]->ICO_Id);
        const TargetShape& shape = ShapeOf(payload);
        if (shape.begin) shape.begin(payload);
        if (payload.sweep) payload.sweep->way = payload.sweep->length;
        Targets targets;
        shape.pick(payload, targets);
        std::vector<std::string> names;
        for (const auto& target : targets) names.emplace_back(target->ICO_HeroId());
        return names;
    }

    std::map<std::string, Fighter*> fighters;
};

TEST_F(TargetShapesTest, EachFindsItsOwn)
{
    fighters["e3"]->ICO_Stats.SetCurrentHp(900);
    fighters["e2b"]->ICO_Stats.SetCurrentHp(1000);
    fighters["e2b"]->ICO_Stats.SetMaxHp(1200);
    fighters["e1"]->profession = "Supporter";
    fighters["f3"]->race = "Pass";
    const struct
    {
        const char* what;
        AbilityDataPayload row;
        std::vector<std::string> finds, targeted{};
    } cases[]{
        {"single", {.TargetShape = ATS_Single, .TargetType = ATT_Enemy}, {"e2"}},
        {"himself", {.TargetShape = ATS_Single, .TargetType = ATT_Self}, {"f2"}},
        {"radius",
         {.TargetShape = ATS_Radius, .TargetType = ATT_Enemy, .RadiusTargetPoint = ATP_Enemy, .TargetRadius = 8},
         {"e1", "e2", "e3", "e2b"}},
        {"radius, the nearest first",
         {.TargetShape = ATS_Radius,
          .TargetType = ATT_Enemy,
          .RadiusTargetPoint = ATP_Enemy,
          .TargetRadius = 8,
          .FirstTargetMitigation = true},
         {"e2", "e1", "e3", "e2b"}},
        {"splash",
         {.TargetShape = ATS_Splash, .TargetType = ATT_Enemy, .RadiusTargetPoint = ATP_Enemy, .TargetRadius = 8},
         {"e1", "e3", "e2b"}},
        {"ground around himself",
         {.TargetShape = ATS_RadiusGround, .TargetType = ATT_Friend, .RadiusTargetPoint = ATP_Self, .TargetRadius = 8},
         {"f1", "f2", "f3", "f2b"}},
        {"wave", {.TargetShape = ATS_Wave, .TargetType = ATT_Enemy, .TargetLength = 30, .TargetWidth = 8}, {"e2", "e2b"}},
        {"a short wave",
         {.TargetShape = ATS_Wave, .TargetType = ATT_Enemy, .TargetLength = 12, .TargetWidth = 20},
         {"e1", "e2", "e3"}},
        {"a wave again",
         {.TargetShape = ATS_Wave, .TargetType = ATT_Enemy, .TargetLength = 30, .TargetWidth = 8},
         {"e2b"},
         {"e2"}},
        {"line", {.TargetShape = ATS_Line, .TargetType = ATT_Enemy}, {"e2", "e2b"}},
        {"team", {.TargetShape = ATS_Team, .TargetType = ATT_Friend}, {"f1", "f3", "f2b"}},
        {"team with the caster", {.TargetShape = ATS_TeamWithCaster, .TargetType = ATT_Friend}, {"f1", "f2", "f3", "f2b"}},
        {"his people", {.TargetShape = ATS_TeamWithCaster, .TargetType = ATT_OurRace}, {"f1", "f2", "f2b"}},
        {"nearest", {.TargetShape = ATS_Nearest, .TargetType = ATT_Enemy, .MaxTargets = 2}, {"e2", "e1"}},
        {"nearest but one", {.TargetShape = ATS_NearestUnique, .TargetType = ATT_Enemy, .MaxTargets = 2}, {"e1", "e3"}, {"e2"}},
        {"nearest damaged", {.TargetShape = ATS_NearestDamaged, .TargetType = ATT_Enemy, .MaxTargets = 9}, {"e3", "e2b"}},
        {"nearest friend", {.TargetShape = ATS_Nearest, .TargetType = ATT_Friend}, {"f1"}},
        {"lowest health", {.TargetShape = ATS_LowestHealth, .TargetType = ATT_Enemy}, {"e3"}},
        {"lowest share", {.TargetShape = ATS_LowestHealthPct, .TargetType = ATT_Everyone}, {"e3"}},
        {"nobody has buffs", {.TargetShape = ATS_MostBuffs, .TargetType = ATT_Enemy}, {"e2"}},
        {"nobody has debuffs", {.TargetShape = ATS_MostDeBuffs, .TargetType = ATT_Friend}, {}},
        {"profession", {.TargetShape = ATS_Supporter, .TargetType = ATT_Enemy}, {"e1"}},
        {"behind and left",
         {.TargetShape = ATS_Deploy, .TargetType = ATT_Friend, .DeployTargetLocations = {ADTL_Back, ADTL_Left}},
         {"f1", "f2b"}},
        {"neighbours who are enemies",
         {.TargetShape = ATS_Deploy, .TargetType = ATT_Enemy, .DeployTargetLocations = {ADTL_Back}},
         {}},
    };
    for (const auto& one : cases) EXPECT_EQ(Pick(one.row, one.targeted), one.finds) << one.what;

    const AbilityDataPayload random{.TargetShape = ATS_RandomUnique, .TargetType = ATT_Enemy, .MaxTargets = 3};
    std::vector<std::string> drawn = Pick(random, {"e2", "e3"});
    std::ranges::sort(drawn);
    EXPECT_THAT(drawn, ElementsAre("e1", "e2b", "e4"));

    fighters["f1"]->race = fighters["f2"]->race = "";
    EXPECT_THAT(Pick({.TargetShape = ATS_TeamWithCaster, .TargetType = ATT_OurRace}), IsEmpty()) << "no race in common";

    Post::Die(fighters["e3"]->ICO_Id);
    Run(0.1);
    EXPECT_THAT(Pick({.TargetShape = ATS_LowestHealth, .TargetType = ATT_Everyone}), ElementsAre("e2b")) << "no corpses";
    fighters["f2b"]->ICO_Stats.SetCurrentHp(9000);
    Fire(*fighters["e2"], nullptr, "Hush");
    Run(1.6);
    EXPECT_THAT(Pick({.TargetShape = ATS_MostDeBuffs, .TargetType = ATT_Friend}), ElementsAre("f1"));
}

} // namespace
} // namespace kelmor
