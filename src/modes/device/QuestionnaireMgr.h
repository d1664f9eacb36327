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

// Asks the player what he thinks: on a page of questions, which a quest wants, and in the store.
class QuestionnaireMgr : public Singleton<QuestionnaireMgr>
{
    PLAIN_COMPONENT(QuestionnaireMgr)
public:
    static void Initialize() { Instance(); }
    static const SurveyInfo* GetActiveInfo(); // the first that a quest waits for; null: none
    Process OnOpenRequest();

    // Answers whether he agreed.
    Outcome<bool> RequestRateGame(std::string_view id);
    bool IsRateGameActive() const { return m_isRating; }
    static std::string GetRateLink();

protected:
    void Created() override;

private:
    void CityLoaded();
    Process Rate(std::string id, Resolver<bool> answer);
    bool m_isRating = false;
};

} // namespace kelmor
