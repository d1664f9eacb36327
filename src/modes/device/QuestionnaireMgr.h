#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <string>
#include <string_view>

namespace kelmor
{

struct SurveyInfo
{
    std::string SurveyId, URL;
    std::string TitleTextTag, DescriptionTextTag, ButtonYesTag, ButtonNoTag;
    std::string AcceptedTextTag, DeclinedTextTag, ErrorTextTag;
};

// Asks for the player's opinion: with a questionnaire, which a quest requires, and with a rating in the app store.
class QuestionnaireMgr : public Singleton<QuestionnaireMgr>
{
    PLAIN_COMPONENT(QuestionnaireMgr)
public:
    static void Initialize() { Instance(); }
    static const SurveyInfo* GetActiveInfo(); // the first that a quest waits for; null: none
    Process OnOpenRequest();

    // The result tells whether the player agreed.
    Outcome<bool> RequestRateGame(std::string_view id);
    bool IsRateGameActive() const { return m_isRating; }
    static std::string GetRateLink();

protected:
    void Created() override;

private:
    void CitySeen();
    Process Rate(std::string id, Resolver<bool> answer);
    bool m_isRating = false;
};

} // namespace kelmor
