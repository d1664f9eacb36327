#pragma once

#include "battle/CombatObjMgr.h"
#include "battle/army/ArmyTexts.h"
#include "battle/ui/UIHPBar.h"
#include "engine/ui/UIFollow.h"
#include "ui/HUDText.h"

#include <deque>

namespace kelmor
{

// Floating texts that come one after the other, however many are asked for at once.
class KHUDText : public HUDText
{
    PLAIN_COMPONENT(KHUDText)
    void Enqueue(std::string text, const Color& color, float stayDuration = 0, std::string icon = {});

protected:
    void Update() override;

private:
    struct TextEntry
    {
        std::string text;
        Color color;
        float stayDuration;
        std::string icon;
    };
    std::deque<TextEntry> m_queuedEntries;
    float m_timeSinceLastPrint = 0;
};

// Over an army: its hit points, what weakens and strengthens it, and what it just lost or got.
class CombatArmyHUD : public Component
{
    COMPONENT(CombatArmyHUD)
    Ref<UIHPBar> HP;
    Ref<KHUDText> DefaultDamageNumber, CritNumber, ActiveDamageNumber, BuffText;

    static void Create(Army& army); // none where nobody sees a battle

protected:
    void LateUpdate() override;

private:
    void OnNews(const CombatNews& news);
    KHUDText& PrinterFor(ArmyTexts::Printer printer) const;
    void ShowBuffs();
    Ref<Army> m_army;
    int m_id = -1;
    std::vector<Ref<class UISprite>> m_icons;
    std::vector<std::pair<int, int>> m_buffs; // their ids and what they change
};

} // namespace kelmor
