#include "assets/Effects.h"
#include "battle/CombatObjMgr.h"
#include "battle/deploy/DeployMgr.h"
#include "battle/deploy/GamePath.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/DeployArea.h"
#include "engine/Engine.h"
#include "tutorial/actions/GuidedTap.h"
#include "tutorial/overlay/GamePanelTutorial.h"
#include "tutorial/overlay/Pointers.h"
#include "ui/UIUtility.h"

namespace kelmor
{
namespace
{
constexpr const char* DEPLOY_TARGET_FX = "fx_deployDragDest";

// Makes the player drag an army to a cell. Other armies and cells are blocked. In hint mode the player has to find the right
// cell, and can ask for help.
class TActionDeployDrag : public TActionBasicText
{
    PLAIN_COMPONENT(TActionDeployDrag)
public:
    void LoadFrom(const ActionRow& row) override
    {
        TActionBasicText::LoadFrom(row);
        m_selectedHero = row.Text("Hero Id");
        m_destPos = {row.Number("Col", 1), row.Number("Row", 1)};
        m_hintMode = row.Says("HintMode", "Y", "No");
        m_hint = row.Text("HintTip");
    }
    void Execute() override
    {
        m_target = nullptr;
        m_sent = false;
        DeployMgr::armySelectPreHandler = [self = Ref<TActionDeployDrag>(*this)](const Army& army) {
            return !self || self->m_target == &army;
        };
    }
    void UpdateAction() override
    {
        if (CombatMgr::Exists() && CombatMgr::Instance().IsInCombat()) return End(); // the fight was started in another way
        if (!CombatMgr::Exists() || !CombatMgr::Instance().IsInDeploy()) {
            if (DeployMgr::mayStandAt) Abort(), Execute(); // the player has left the field: starts again on return
            return;
        }
        if (!m_target) {
            if (DeployMgr::Current() && !TutorialOverlay::IsOpMasked()) StartProgress();
            return;
        }
        if (m_target->DeployCell() == m_destPos && !DeployMgr::IsMovingArmy()) return End();
        SendText();
        ShowHint();
        ShowWay();
    }
    void Abort() override
    {
        DeployMgr::armySelectPreHandler = nullptr;
        DeployMgr::mayStandAt = nullptr;
        SetIndicatorVisable(false);
        if (auto* panel = GamePanelTutorial::Ins()) {
            panel->hintLabel->GetObject().SetActive(false);
            panel->hintBut->GetObject().SetActive(false);
        }
        CloseText();
    }

private:
    void StartProgress()
    {
        for (Army* army : CombatObjMgr::GetAllArmies())
            if (!m_target && army->ICO_Team != proto::TEAM_ENEMY && army->GetHero().info.id == m_selectedHero) m_target = *army;
        if (!m_target) return End();
        m_untilHint = 5;
        DeployMgr::mayStandAt = [self = Ref<TActionDeployDrag>(*this)](DeployGridPosition cell) {
            return !self || cell == self->m_destPos;
        };
        SetIndicatorVisable(!m_hintMode);
        if (auto* panel = GamePanelTutorial::Ins(); panel && m_hintMode) On(panel->onHint, &TActionDeployDrag::ChangeHintMode);
    }
    void End()
    {
        Abort();
        ActionComplete();
    }

    void ShowHint()
    {
        auto* panel = GamePanelTutorial::Ins();
        if (!m_hintMode || !panel) return;
        if (m_untilHint > 0 && (m_untilHint -= Clock::Frame()) <= 0) panel->hintBut->GetObject().SetActive(true);
        if (m_hint.empty() || !panel->IsTextHidden()) return;
        panel->hintLabel->SetText(Text(m_hint));
        panel->hintLabel->GetObject().SetActive(true);
    }
    void ChangeHintMode() { SetIndicatorVisable(!m_finger); }

    void SetIndicatorVisable(bool visible)
    {
        if (visible == static_cast<bool>(m_finger)) return;
        m_destinationFx.Stop();
        for (Ref<Object>* object : {&m_finger, &m_marks})
            if (*object) (*object)->Destroy();
        m_finger = m_marks = nullptr;
        if (!visible) return;
        if (UITutorialFinger* finger = TutorialOverlay::Current().CreateFinger()) m_finger = finger->GetObject();
        m_marks = Object::Make("to_anchor_obj");
        m_marks->SetPosition(DeployArea::GridToWorld(m_destPos));
        m_way = GamePath::Create(*m_marks, true);
        m_way->SetHighlighted(true);
        m_destinationFx = PlayEffect(DEPLOY_TARGET_FX, *m_marks);
    }
    void ShowWay()
    {
        auto* finger = m_finger ? m_finger->Get<UITutorialFinger>() : nullptr;
        const Vec3 to = DeployArea::GridToWorld(m_destPos);
        if (m_way) m_way->Set({m_target->Position(), to}, GamePath::EndStyle::Normal);
        const auto begin = WorldPointToUI(m_target->Position()), end = WorldPointToUI(to);
        if (!finger || !begin || !end) return;
        if (!DeployMgr::IsMovingArmy()) finger->from = *begin; // continues from where the army was picked up
        finger->to = *end;
    }

    std::string m_selectedHero, m_hint;
    DeployGridPosition m_destPos;
    bool m_hintMode = false;
    double m_untilHint = 0; // seconds
    Ref<Army> m_target;
    Ref<Object> m_finger, m_marks; // there while the way is shown
    Ref<GamePath> m_way;
    EffectHandle m_destinationFx;
};
const ActionSheet deployDrag{"TutorialDeployDragTo", "DeployDragTo", &TypeOf<TActionDeployDrag>};

} // namespace
} // namespace kelmor
