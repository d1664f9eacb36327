#include "modes/device/QuestionnaireMgr.h"

#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "core/Ask.h"
#include "core/Happenings.h"
#include "core/OpenPage.h"
#include "engine/Device.h"
#include "engine/Guard.h"
#include "engine/Log.h"
#include "modes/city/ManorMgr.h"
#include "player/PlayerMgr.h"
#include "social/quests/QuestMgr.h"
#include "tutorial/TutorialAction.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kRateLink{"RateLink_Android", ""};

struct RateGameInfo
{
    std::string RateGameId;
    std::string TitleTextTag, DescriptionTextTag, ButtonYesTag, ButtonNoTag;
};

const SheetTable<SurveyInfo> s_surveys{"SurveyInfo",
                                       [](Columns<SurveyInfo>& column) {
                                           column("Survey Id", &SurveyInfo::SurveyId).Key();
                                           column("URL", &SurveyInfo::URL);
                                           column("Description Text", &SurveyInfo::DescriptionTextTag);
                                           column("Accepted Text", &SurveyInfo::AcceptedTextTag);
                                           column("Declined Text", &SurveyInfo::DeclinedTextTag);
                                           column("Error Text", &SurveyInfo::ErrorTextTag);
                                           column("Button Yes", &SurveyInfo::ButtonYesTag);
                                           column("Button No", &SurveyInfo::ButtonNoTag);
                                           column("Title Text", &SurveyInfo::TitleTextTag);
                                       },
                                       {.tab = "Survey", .repeated = Repeated::First}};
const SheetTable<RateGameInfo> s_ratings{"RateGameInfo",
                                         [](Columns<RateGameInfo>& column) {
                                             column("Rate Game Id", &RateGameInfo::RateGameId).Key();
                                             column("Description Text", &RateGameInfo::DescriptionTextTag);
                                             column("Button Yes", &RateGameInfo::ButtonYesTag);
                                             column("Button No", &RateGameInfo::ButtonNoTag);
                                             column("Title Text", &RateGameInfo::TitleTextTag);
                                         },
                                         {.tab = "Rate Game Android", .repeated = Repeated::First}};
} // namespace

void QuestionnaireMgr::Created() { On(ManorMgr::Instance().onCitySeen, &Self::CitySeen); }

// ---- a page of questions

const SurveyInfo* QuestionnaireMgr::GetActiveInfo()
{
    for (const SurveyInfo& survey : s_surveys)
        if (QuestMgr::Instance().IsQuestionnaireMissionActive(survey.SurveyId)) return &survey;
    return nullptr;
}

Process QuestionnaireMgr::OnOpenRequest()
{
    const SurveyInfo* active = GetActiveInfo();
    if (!active) co_return;
    const SurveyInfo survey = *active; // its quest may end meanwhile
    const Text title = survey.TitleTextTag;
    const bool agrees =
        co_await Ask(title, survey.DescriptionTextTag, {.yes = survey.ButtonYesTag, .no = survey.ButtonNoTag, .blur = true});
    const bool isOpen = agrees && Device::OpenAddress(survey.URL);
    if (isOpen) Happened({.kind = GAME_EVENT_TYPE_QUESTIONNAIRE, .id = survey.SurveyId});
    co_await Notice(title,
                    !agrees  ? survey.DeclinedTextTag
                    : isOpen ? survey.AcceptedTextTag
                             : survey.ErrorTextTag,
                    {.yes = "OKAY", .blur = true});
}

// ---- in the store

void QuestionnaireMgr::CitySeen()
{
    if (PlayerMgr::Instance().RateAppRequired()) RequestRateGame(PlayerMgr::Instance().TakeRateApp());
}

Outcome<bool> QuestionnaireMgr::RequestRateGame(std::string_view id)
{
    Resolver<bool> answer;
    const Outcome<bool> outcome = answer.GetOutcome();
    Rate(std::string(id), std::move(answer));
    return outcome;
}

Process QuestionnaireMgr::Rate(std::string id, Resolver<bool> answer)
{
    const RateGameInfo* row = s_ratings.Find(id);
    if (!row) {
        LogError("QuestionnaireMgr - request rate game invalid: {}", id);
        co_return;
    }
    m_isRating = true;
    const Guard over = [this] { m_isRating = false; };
    const bool agrees = co_await Ask(row->TitleTextTag, row->DescriptionTextTag,
                                     {.yes = row->ButtonYesTag, .no = row->ButtonNoTag, .blur = true, .grayNo = true});
    if (const std::string link = agrees ? GetRateLink() : std::string(); !link.empty()) OpenPage(link);
    answer.Resolve(agrees);
}

std::string QuestionnaireMgr::GetRateLink()
{
    return kRateLink->empty() ? "market://details?id=" + Device::Facts().packageId : kRateLink.Get();
}

// A lesson that ends with it.
class TActionRateGame : public TutorialAction
{
    PLAIN_COMPONENT(TActionRateGame)
    void LoadFrom(const ActionRow& row) override { id = row.Text("Rate Game Id"); }
    void Execute() override { Wait(); }
    std::string id;

private:
    Process Wait()
    {
        SetTutorialSwitch("RatingGame", true);
        const bool agrees = co_await QuestionnaireMgr::Instance().RequestRateGame(id);
        if (agrees) SuperComplete(); // other lessons of this name don't ask again
        ActionComplete();
        SetTutorialSwitch("RatingGame", false);
    }
};
const ActionSheet rateGame{"TutorialRateGame", "RateGame", &TypeOf<TActionRateGame>};

} // namespace kelmor
