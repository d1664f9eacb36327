#include "battle/abilities/AbilityBots.h"
#include "collection/chests/GameScreenChest.h"
#include "core/ButtonMgr.h"
#include "core/Nodes.h"
#include "engine/Log.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/CityCamera.h"
#include "modes/city/ManorMgr.h"
#include "platform/KBi.h"
#include "tutorial/TutorialMgr.h"

// The city, helpers on the battlefield, and other lessons.
namespace kelmor
{
namespace
{

const BuiltInAction resetCamera{"ResetCityCamera", [] {
                                    if (CityCamera* camera = CityCamera::Instance()) camera->ResetCamera();
                                }};
const BuiltInAction clearSelection{"ClearCitySelection", [] {
                                       BuildingBehavior::Instance().HandleBuildingSelectionChanged(proto::BUILDING_NONE, true,
                                                                                                   "tap_building");
                                       ManorMgr::Instance().ResetSelection();
                                   }};
const BuiltInAction silverChest{"CityChestBeginInSilver", [] { GameScreenChest::FocusInBegin("Silver"); }};
const BuiltInAction goldChest{"CityChestBeginInGold", [] { GameScreenChest::FocusInBegin("Gold"); }};
const BuiltInAction toCity{"ContextToCity", [] { SwitchTo(ContextNodeType::Manor); }};

// The next time the player leaves the city, the world map opens instead of the last chapter.
class TActionLinkCityToWorldMap : public TutorialAction
{
    PLAIN_COMPONENT(TActionLinkCityToWorldMap)
public:
    void Execute() override { On(ButtonMgr::OnActivated(), &TActionLinkCityToWorldMap::OnTapCityToMap); }

private:
    void OnTapCityToMap(const std::string& button)
    {
        if (button != "ManorEnterCampaign") return;
        CampaignMgr::Instance().GoTo(0, proto::CampaignDifficultyNormal);
        ActionComplete();
    }
};
const BuiltInAction linkToMap{"LinkCityToWorldMap", &TypeOf<TActionLinkCityToWorldMap>};

// Makes the scene's waiting ability bots cast; without a name, all of them.
const ActionSheet prop{"TutorialPropExecute", "PropExecute", [](const ActionRow& row) {
                           const std::string name = row.Text("PropName");
                           for (AbilityBot* bot : Object::FindAll<AbilityBot>())
                               if (name.empty() || bot->GetObject().Name() == name) bot->StartAbility();
                       }};

// Begins a sub lesson beside this one, or ends it.
const ActionSheet thread{"TutorialThread", "Thread", [](const ActionRow& row) {
                             const std::string lesson = row.Text("Lesson Id");
                             row.Says("On", "y") ? TutorialMgr::Instance().OpenThread(lesson)
                                                 : TutorialMgr::Instance().AbortThread(lesson);
                         }};

const BuiltInAction tutorialComplete{"TutorialComplete", [] {
                                         try {
                                             KBi::TutorialComplete();
                                         } catch (...) {
                                             LogFailure("KBi");
                                         }
                                     }};

} // namespace
} // namespace kelmor
