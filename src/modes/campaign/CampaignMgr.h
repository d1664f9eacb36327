#pragma once

#include "core/GameModes.h"
#include "core/ICampaignMap.h"
#include "modes/campaign/CampaignInfo.h"
#include "modes/campaign/CampaignNodes.h"
#include "modes/campaign/map/CampaignChapter.h"
#include "modes/campaign/map/MapHuds.h"
#include "player/CampaignRecords.h"

namespace kelmor
{

class BattleEditTeamBasicSnapshot;
class CampaignConfig;
class CampaignRegionArea;
struct ItemPlace;

struct UIChapterInfo : UIChapterInfoBaseInfo
{
    std::array<bool, 3> status{};   // by difficulty: something there can be played
    std::array<bool, 3> isNew{};    // nothing of it is finished yet, or a reward waits there
    int curHardLevel = 0;           // 0 Normal, 1 Elite, 2 Hell
    int curStar = 0, totalStar = 0; // in this difficulty
};

// The campaign: its nodes, the player's progress, and the map, which shows the whole world or one chapter. Also provides the
// data of a tapped node (CampaignSetup.cpp) and sweeps (CampaignSweeps.cpp).
class CampaignMgr : public Singleton<CampaignMgr>, public IClientState, public ICampaignMap, public IBattlePveInfoProvider
{
    PLAIN_COMPONENT(CampaignMgr)
public:
    static void Init() { Instance(); }
    static const CampaignNodes& Nodes();
    static void Require(std::string_view gate, std::vector<std::string> before);                // see CampaignNodes
    static std::pair<int, int> ChapterStars(int chapter, proto::CampaignDifficulty difficulty); // won, and all there are
    static const ResChapterInfo* GetChapterInfo(int chapter);                                   // null: there is no such one

    // ---- how far the player has come (CampaignAccess.cpp)
    bool CanDoCampaign(const std::string& node) const override;
    bool CanChallengeCampaign(const std::string& node) const; // whether the node can be fought again
    bool CanDoChapter(proto::CampaignDifficulty difficulty, int chapter) const;
    int IsChapterLvLocked(int chapter) const; // the player's level that it needs; -1: not locked
    bool MayEnterChapter(int chapter) const;  // otherwise the player is told the required level
    bool CanChapterLockTip(int chapter, proto::CampaignDifficulty difficulty) const;
    bool GetChapterNotice(proto::CampaignDifficulty difficulty, int chapter) const; // open, and nothing there is finished yet
    const ResCampaignInfo* GetLastNode() const; // the first that is open and not finished; null: none is left
    const ResCampaignInfo* NextNode() const;    // the same; if it is locked or there is none, the last in the open chapters
    int ChapterFlag() const override { return m_chapterFlag; }
    int PlayerZoomFlag() const { return m_zoomFlag; } // from 1
    Chapter LastNode() const override;
    UIChapterInfo GetCurChapterInfo() const;

    proto::CampaignDifficulty SelectedDifficulty() const override { return m_difficulty; }
    void SetSelectedDifficulty(proto::CampaignDifficulty difficulty);

    // ---- the map
    void OnEnterState() override {}
    void OnExitState() override;
    void Request(const std::string& customTag) override;
    bool IsRegionView() const override { return m_region > 0; }
    int RegionNo() const override { return m_region; } // 0: the whole world
    Chapter SetupCampaign(const ResCampaignInfo& node) override;
    void GoTo(int chapter, proto::CampaignDifficulty difficulty, bool immediately = true) override;
    bool IsBetweenChapters() const { return IsPending(&CampaignMgr::Arrive); }
    void BackToMap();
    void BackToCity();
    void UpdateIdleIcon(); // updates the chest with collected rewards
    CampaignNode* GetNode(const std::string& keyName) const;
    bool CanTapCampaignNode() const { return !m_nodeTapLock; }
    void SetNodeTapLock(bool isLocked) { m_nodeTapLock = isLocked; }
    Event<int> onChapterEnter;
    Event<float> onChapterExit;       // seconds that the camera takes
    Event<bool, float> onViewChanged; // true: to the whole world; duration in seconds
    Event<> onChapterUpdated;         // the difficulty or the records have changed

    // ---- the selected node: the next one, until the player taps another
    const ResCampaignInfo* SelectedNode() const;
    void Select(const ResCampaignInfo& node) { m_selected = node.uniqueName; }
    void OpenCampaign(const std::string& node);

    // ---- before its battle
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override;
    std::optional<UICampaignInfo> GetNodeInfo() const override;
    bool Back() override;
    bool EnterEdit() override;
    std::shared_ptr<BattleEditTeamBasicSnapshot> TeamForSelected() const; // null: there is none to fight
    static std::vector<EncounterInfo> EnemiesOf(const ResCampaignInfo& node);
    bool CanFightAgain(const std::string& node) const; // for the report: whether the node can be repeated
    // Warns if the player's mana is full, because more would be lost. False: the player is asked, and `goOn` is called after a
    // "yes".
    bool ManaFullWarning(bool canDialog, Callback<> goOn = {});
    // The same for runes, if fewer than `needSpace` have room.
    bool RuneFullWarning(bool canDialog, int needSpace, Callback<> goOn = {});

    // ---- where an item is found (CampaignSources.cpp)
    static std::vector<ItemPlace> PlacesOf(std::string_view item);
    static bool GoTo(const std::string& link);                            // false: it isn't a node
    static bool OpenRaid(const std::string& link);                        // asks how often to sweep it
    static std::string GetNumber(const ResCampaignInfo& node);            // with its difficulty: "1-1, Elite"
    static std::string GetLocalizedFullName(const ResCampaignInfo& node); // the name with its difficulty

    // ---- without one
    bool CanRaid() const override;
    // Sweeps the node `count` times. False: not possible; the player has been told why.
    bool RaidCampaignWithName(const std::string& node, int count, bool canDialogManaFull = true);
    static int GetMaxRaidCount(const ResCampaignInfo& node);
    static Price GetRaidTicket(int count = 1);                      // the price of `count` sweeps, without food
    static Price GetChallengeTicket(int count = 1);                 // the price of `count` fights in Elite or Hell
    static int GetFootCost(const ResCampaignInfo& node, int count); // food for `count` sweeps

protected:
    void Created() override;

private:
    void RecordsChanged(const CampaignRecords::Change* const& change);
    void UpdateCampaignAccess();
    void UpdateZoomLevelAccess();

    Process OnLevelLoaded(bool failed);
    void BuildRegions(CampaignConfig& config);
    void OnLoadingToCampaign(const std::string& from, const std::string& to);
    void EnterRegion(int region, bool immediately);
    void ExitRegion(float visualTime);
    void Arrive();
    void Sink(); // lowers the visible nodes
    void Remember();
    void LeaveChapter(float visualTime);
    void ShowWorld();
    void OnSelectDifficultyChange();
    CampaignChapter* EnteredChapter() const;

    Process Sweep(std::string node, int count, int tickets);
    void SweepAnyway();
    struct Store; // a resource with a limit
    bool WarnOfFull(const Store& store, bool canDialog, Callback<> goOn);
    Process AskOfFull(const Store& store, Callback<> goOn);

    int m_region = 0, m_chapterFlag = 1, m_zoomFlag = 1;
    Chapter m_next;        // the target while the camera flies from chapter to chapter
    bool m_stands = false; // the map and its chapters exist
    proto::CampaignDifficulty m_difficulty = proto::CampaignDifficultyNormal;
    std::string m_selected;              // its unique name; empty: the next one
    std::pair<std::string, int> m_sweep; // the sweep that the player is asked about: node and number
    bool m_nodeTapLock = false;
    bool m_inCompleteRegion = false;   // a chapter has just been finished
    bool m_manaFullDialogGuide = true; // the player hasn't been asked yet
    bool m_runeFullDialogGuide = true;
    std::vector<Ref<CampaignRegionArea>> m_areas; // by chapter
    std::vector<Ref<CampaignChapter>> m_chapters; // only those that are reached
};

} // namespace kelmor
