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

// The display over an army: hit points, buffs, and floating numbers for damage and healing. A boss's bar has several layers and
// shows the remaining share; in some battles it is at a fixed place on the screen.
class CombatArmyHUD : public Component
{
    COMPONENT(CombatArmyHUD)
    Ref<UIFollow> Numbers, Bar; // both follow the army; the bar is hidden while it isn't needed
    Ref<KHUDText> DefaultDamageNumber, CritNumber, FlankNumber, ActiveDamageNumber, BuffIndicatorUP, BuffIndicatorDOWN,
        DeployIndicator;
    Ref<UIHPBar> HP;
    Ref<UILabel> percent;
    Ref<UISprite> icon_role, icon_commander, heroIcon;
    Ref<StarRating> stars;

    static void Create(Army& army); // does nothing in battles that aren't shown
    static CombatArmyHUD* Of(const Army& army);

    void SetParent(Object& row); // moves the bar to a fixed place on the screen
    void SetBossIcon(const std::string& icon);
    void ShowStarInfo(int stars);
    void ShowStarUp(int stars); // the number of gained stars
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
    bool HasFighters(); // also for a moment after the last one has fallen

    Ref<Army> m_army;
    int m_id = -1;
    float m_iconsAside = 0; // where the icons stand beside the bar; without a bar they stand in its middle
    float m_lift = 0;       // how far the bar is raised to avoid overlapping others
    std::vector<std::pair<Ref<KHUDText>, Vec3>> m_printers; // with their positions without the lift
    float m_nameLift = 0;                                   // of a great blow's name, over the bars of others
    int m_divide = 1, m_segment = -1;                       // layers of the bar, and the one that is seen
    bool m_isFine = false;                                  // enough hit points to show fractions of a per cent
    bool m_hpBarEnabled = true, m_isOver = false, m_hasRole = false;
    double m_fellAt = -1; // in real seconds; below 0: not yet
    bool m_buffsChanged = false;
    std::vector<UICombatBuffInfo> m_buffs;
    std::vector<Ref<UICombatBuffHUD>> m_icons;
};

} // namespace kelmor
