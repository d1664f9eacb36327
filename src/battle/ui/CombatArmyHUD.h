#pragma once

#include "battle/CombatObjMgr.h"
#include "battle/army/ArmyTexts.h"
#include "battle/ui/KHUDText.h"
#include "battle/ui/UICombatBuffHUD.h"
#include "battle/ui/UIHPBar.h"
#include "engine/ui/UIFollow.h"
#include "ui/StarRating.h"

namespace kelmor
{

// Over an army: its hit points, what weakens and strengthens it, and what it just lost or got. A boss's bar has many layers
// and tells how much of them is left; on some battlefields it stands on the screen.
class CombatArmyHUD : public Component
{
    COMPONENT(CombatArmyHUD)
    Ref<UIFollow> Numbers, Bar; // they follow the army; the latter is hidden while nobody has to see it
    Ref<KHUDText> DefaultDamageNumber, CritNumber, FlankNumber, ActiveDamageNumber, BuffIndicatorUP, BuffIndicatorDOWN,
        DeployIndicator;
    Ref<UIHPBar> HP;
    Ref<UILabel> percent;
    Ref<UISprite> icon_role, icon_commander, heroIcon;
    Ref<StarRating> stars;

    static void Create(Army& army); // none where nobody sees a battle
    static CombatArmyHUD* Of(const Army& army);

    void SetParent(Object& row); // stands there from now on
    void SetBossIcon(const std::string& icon);
    void ShowStarInfo(int stars);
    void ShowStarUp(int stars); // he has risen by so many
    void AddDeployText(std::string text, const Color& color);

    // One layer of a boss's bar.
    struct Segment
    {
        int left = 0, size = 1;
        int number = 0; // of the layers that aren't empty
    };
    static Segment SegmentOf(int current, int max, int layers);

protected:
    void Created() override;
    void LateUpdate() override;

private:
    void OnNews(const CombatNews& news);
    void OnPresentation(bool begins);
    void ShowHitPoints();
    void Stagger();
    void PlaceNumbers();
    float LiftOf(const Vec2& place, const Vec2& size) const;
    void ShowTexts(const CombatNews& news);
    KHUDText& PrinterFor(ArmyTexts::Printer printer) const;
    void AddBuff(int id, bool isPartners);
    void BuffsChanged() { m_buffsChanged = true; }
    void ShowBuffs();
    bool IsPartner(int army) const;

    Ref<Army> m_army;
    int m_id = -1;
    float m_lift = 0;                                       // of the bar, over others that lie there already
    std::vector<std::pair<Ref<KHUDText>, Vec3>> m_printers; // and where they stand without it
    float m_nameLift = 0;                                   // of a great blow's name, over the bars of others
    int m_divide = 1, m_segment = -1;                       // layers of the bar, and the one that is seen
    bool m_isFine = false;                                  // so many that parts of a per cent count
    bool m_hpBarEnabled = true, m_isOver = false;
    bool m_buffsChanged = false;
    std::vector<UICombatBuffInfo> m_buffs;
    std::vector<Ref<UICombatBuffHUD>> m_icons;
};

} // namespace kelmor
