#pragma once

#include "battle/team/CombatSetup.h"
#include "core/Passby.h"
#include "engine/Singleton.h"
#include "engine/ui/UIRows.h"
#include "proto/event.pb.h"
#include "ui/ProviderView.h"
#include "ui/UIPortrait.h"
#include "ui/UISmallThing.h"

// Records and their holders. The player fights the same enemies against the clock, or the holder's own team.
namespace kelmor
{

class GuinnessChallengeMgr : public Singleton<GuinnessChallengeMgr>
{
    PLAIN_COMPONENT(GuinnessChallengeMgr)
public:
    using Group = std::vector<proto::GuinnessChallengeInfo>; // records that are shown together
    const std::vector<Group>& GetGuinnessChallengeInfos() const { return m_groups; }
    const proto::GuinnessChallengeInfo* GetGuinnessChallengeInfo(std::string_view id) const; // null: there is none
    static bool ShowNotice(); // the player has neither won a fight there nor broken a record
    static void Update(const std::vector<proto::GuinnessChallengeInfo>& records);
    static void UpdateGuinnessChallenge(const proto::MsgGuinnessChallengeOpenRsp& answer);
    Event<> onUpdate;

private:
    std::vector<Group> m_groups;
};

// One of a record's two fights: against its enemies, or against the heroes of its holder (`isHeroChallenge`).
class GuinnessChallengeSetupProvider : public PassbyRecord, public IBattleBaseSetupInfoProvider
{
public:
    GuinnessChallengeSetupProvider(std::string_view id, bool isHeroChallenge);
    std::optional<UICampaignBaseInfo> GetCampaignInfo() const override { return m_info; }
    bool EnterEdit() override;

private:
    const std::string m_id;
    const bool m_isHeroChallenge;
    std::optional<UICampaignBaseInfo> m_info;
};

struct UIGuinnessEntry
{
    std::string id;
    bool isHeroChallenge = false;
    std::string Key() const { return id + (isHeroChallenge ? "_hero" : ""); }
};
class UIGuinnessChallengeInfo : public UIWidget
{
    COMPONENT(UIGuinnessChallengeInfo)
    Ref<UILabel> labelKind, playerName, allianceName, powerValue, tier, time;
    Ref<UIPortrait> icon;
    Rows<UISmallThing> rewards;
    Ref<UIButton> btnEnter, btnRecord;
    bool Show(const UIGuinnessEntry& entry);

protected:
    void Created() override;

private:
    void Enter();
    void ShowRecord();
    void Draw(Canvas& canvas, const Rect& area) const override;
    UIGuinnessEntry m_entry;
};

class GameScreenGuinnessPreview : public ProviderScreen<GuinnessChallengeMgr>
{
    COMPONENT(GameScreenGuinnessPreview)
    Ref<UILabel> labelTitle;
    Rows<UIGuinnessChallengeInfo> grid;
    Ref<UIButton> btnBack;

protected:
    void Attach(GuinnessChallengeMgr& hall) override;
    void Fill(GuinnessChallengeMgr& hall) override;
};

} // namespace kelmor
