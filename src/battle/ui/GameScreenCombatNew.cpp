#include "battle/ui/GameScreenCombatNew.h"

#include "battle/Battle.h"
#include "battle/EncounterRows.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/army/Army.h"
#include "battle/flow/BattleMgr.h"
#include "battle/show/camera/CombatCameraControl.h"
#include "battle/ui/CombatArmyHUD.h"
#include "battle/ui/GameDialogCombatPause.h"
#include "battle/ui/UIEnergyFlyEffect.h"
#include "collection/heroes/HeroTables.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "engine/Numbers.h"
#include "engine/draw/Theme.h"
#include "platform/Sound.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"
#include "ui/UIUtility.h"

namespace kelmor
{
namespace
{
const Setting<bool> k2XBattle{"2XBattleEnabled", false}, kHideReplayProgress{"HideReplayProgressBar", true};
}

void GameScreenCombatNew::Describe(Type<Self>& type)
{
    type.Parts<&Self::commanderBarPlayer, &Self::energyGrid, &Self::skillHitRoot, &Self::spell, &Self::replayRoot,
               &Self::pvpTimeCountDown, &Self::battleId, &Self::progressTime, &Self::progressBar, &Self::bossHPGrid,
               &Self::playerLeft, &Self::playerRight>();
    type.Button<&Self::buttonPause>(&Self::Pause, "CombatPause");
    type.Button<&Self::buttonAutoCamera>(&Self::ResumeAutoCamera, "CombatCamera");
    type.Part<&Self::buttonAutoBattle>([](Self&, UIButton& button) { button.SetName("CombatAuto"); });
    type.Part<&Self::buttonPause>([](Self&, UIButton& button) { button.TakeBackKey(); });
    type.On(OnHeroCasts_, &Self::Spend);
    type.Text<&Self::buttonAutoCamera>("COMBAT/FOLLOW");
}

void GameScreenCombatNew::Attach(CombatMgr& battle)
{
    Follow(EnergyMgr::onEnergyChanged(), &Self::ShowEnergy);
    Follow(battle.onCombatReady, &Self::Ready);
    Follow(battle.onCombatFinish, &Self::Finished);
    Follow(battle.onCombatPause, &Self::Pause);
    Follow(battle.onProgressUpdate, &Self::ShowProgress);
    Follow(PlayerMgr::onNameCacheUpdated, &Self::ShowPlayers);
}

void GameScreenCombatNew::Fill(CombatMgr& battle)
{
    const Battle& current = Battle::Current();
    const BattleModeRow& mode = *current.mode;
    const bool isReplay = current.isReplay; // no controls for the player
    m_secondsShown = -2;                    // an impossible value: the label may still show the last fight's time
    m_valueShown = -1;
    commanderBarPlayer->GetObject().SetActive(!isReplay);
    energyGrid->GetObject().SetActive(!isReplay);
    if (!isReplay) commanderBarPlayer->Preload();
    energyGrid->SetTotal(EnergyMgr::MaxEnergy());
    ShowEnergy(EnergyMgr::Of(proto::TEAM_FRIEND).CurrentEnergy(), EnergyMgr::MaxEnergy());
    skillHitRoot->Reset();
    spell->Prepare();
    replayRoot->GetObject().SetActive(isReplay);
    if (isReplay) replayRoot->Begin();

    const bool hasProgress = mode.hasBar && !(isReplay && kHideReplayProgress);
    progressBar->GetObject().SetActive(hasProgress);
    progressTime->GetObject().SetActive(hasProgress && mode.format != ProgressValueFormat::None);
    progressBar->Set(0);
    progressTime->SetText(std::string());
    progressBar->SetColors(theme::kInset, mode.hasGradient ? theme::kBad : theme::kGoldDeep, theme::kGold);
    battleId->SetText(isReplay ? Text("HISTORY/BATTLE_ID", {std::to_string(current.id)}) : Text()); // to speak of it

    m_isOver = false;
    for (const Component* control : std::initializer_list<const Component*>{spell.Get(), buttonPause.Get()})
        control->GetObject().SetActive(true);
    buttonPause->SetClickable(true);
    buttonAutoBattle->GetObject().SetActive(battle.CanAutoBattleMode() && !isReplay);
    timeScaleControl->GetObject().SetActive(k2XBattle && battle.Can2XBattle() && !isReplay);
    ShowChoices();
    ShowBosses();
    ShowPlayers();
}

void GameScreenCombatNew::Ready() { PlayUISound("combat_begin"); }

void GameScreenCombatNew::Update()
{
    const CombatMgr* battle = GetProvider();
    if (battle && battle->IsEnding() && Battle::Current().rules && !std::exchange(m_isOver, true)) HideControls();
    if (m_isOver) return;
    const CombatCameraControl* camera = CombatCameraControl::Instance();
    const bool looksElsewhere = battle && camera && camera->AutoCenterSuspend() && !Battle::Current().isReplay &&
                                Battle::Current().mode->end != EndRule::Never; // lessons show what they want
    if (buttonAutoCamera->GetObject().IsActiveSelf() != looksElsewhere) buttonAutoCamera->GetObject().SetActive(looksElsewhere);
    const bool isLimited = battle && !Battle::Current().isReplay && Battle::Current().timeLimit > 0;
    const int seconds = isLimited ? std::max(RoundUp(battle->PvpTimer()), 0) : -1;
    if (std::exchange(m_secondsShown, seconds) == seconds) return;
    pvpTimeCountDown->SetText(isLimited ? KUtility::DayTimeToString(seconds) : std::string());
}

void GameScreenCombatNew::ShowEnergy(float now, float most)
{
    const auto cells = static_cast<int>(now / UIEnergyGrid::ENERGY_DIVIDER);
    const bool isFull = cells >= static_cast<int>(most / UIEnergyGrid::ENERGY_DIVIDER);
    if (cells > std::exchange(m_energyCurrent, cells)) PlayUISound(isFull ? "energy_full" : "energy_generated");
    energyGrid->SetCurrent(now);
    commanderBarPlayer->OnEnergyChanged(now);
}

// The spent energy flies from its cells to the hero.
void GameScreenCombatNew::Spend(const int& id)
{
    Army* army = CombatObjMgr::GetArmy(id);
    const UICombatCommanderBarItem* card = commanderBarPlayer->GetCommanderItem(id);
    if (!army || !card || !energyGrid->GetObject().IsActive()) return;
    const float now = EnergyMgr::Of(proto::TEAM_FRIEND).CurrentEnergy();
    const int first = static_cast<int>(now / UIEnergyGrid::ENERGY_DIVIDER);
    const int cost =
        static_cast<int>(static_cast<float>(army->ActiveAbility().Data().EnergyCost) / UIEnergyGrid::ENERGY_DIVIDER);
    for (int i = 0; i < cost; ++i)
        UIEnergyFlyEffect::Fly(GetObject(), energyGrid->PlaceOf(first + i), card->GetObject().Position(),
                               static_cast<float>(i) * 0.06f);
}

void GameScreenCombatNew::ShowProgress(float progress, float value)
{
    if (!progressBar->GetObject().IsActiveSelf()) return;
    if (progress != progressBar->Value()) progressBar->Set(progress);
    const int whole = Truncate(value);
    if (std::exchange(m_valueShown, whole) == whole) return;
    if (whole < 0) return progressTime->SetText(std::string()); // it has none
    progressTime->SetText(Battle::Current().mode->format == ProgressValueFormat::Time ? KUtility::DayTimeToString(whole)
                                                                                      : UIUtility::NumFormat(whole));
}

// The bars of the previous battle were destroyed with their armies.
void GameScreenCombatNew::ShowBosses()
{
    const Battle& battle = Battle::Current();
    constexpr auto kCompanion = static_cast<int>(PartnerType::TenHeroBossPartner); // keeps its bar over its head
    for (const Army* boss : BattleMgr::needShowHeroes()) {
        CombatArmyHUD* hud = boss->PartnerType == kCompanion ? nullptr : CombatArmyHUD::Of(*boss);
        if (!hud) continue;
        hud->SetParent(bossHPGrid->GetObject());
        const auto icon = BattleModeFeature::Of(battle.mode->mode).bossIcon;
        const HeroDef* def = HeroTables::GetDef(boss->GetHero().Id());
        hud->SetBossIcon(icon ? icon(battle) : def ? std::string(HeroTables::GetPortrait(*def, 0)) : std::string());
    }
    bossHPGrid->Reposition();
}

// Shows the players of an auto-chess round.
void GameScreenCombatNew::ShowPlayers()
{
    const Battle& battle = Battle::Current();
    const bool isShown = battle.mode->mode == proto::BATTLE_MODE_AUTOCHESS && !battle.opponent.empty();
    const proto::IdNameMapping* other = isShown ? PlayerMgr::Instance().GetInfoById(battle.opponent) : nullptr;
    playerLeft->Show(other ? Me().Name() : std::string(), other ? Me().Portrait() : std::string(),
                     other ? Me().PortraitFrame() : std::string());
    playerRight->Show(other ? std::string(other->userName.Get()) : std::string(),
                      other ? std::string(other->portrait.Get()) : std::string(),
                      other ? std::string(other->portraitFrame.Get()) : std::string());
}

// After a battle with rules of its own, the progress remains visible for a moment.
void GameScreenCombatNew::HideControls()
{
    for (const Component* control :
         std::initializer_list<const Component*>{commanderBarPlayer.Get(), energyGrid.Get(), spell.Get(), buttonPause.Get(),
                                                 buttonAutoCamera.Get(), buttonAutoBattle.Get(), timeScaleControl.Get()})
        control->GetObject().SetActive(false);
}

// ---- what the player decides

void GameScreenCombatNew::Pause()
{
    CombatMgr* battle = GetProvider();
    if (!battle) return;
    if (Battle::Current().isReplay) return replayRoot->Pause();
    GameUI::OpenDialog(GameDialogCombatPause::DIALOG_NAME, *battle, "screen_combat_btn_pause");
}

void GameScreenCombatNew::Finished()
{
    buttonPause->GetObject().SetActive(false);
    replayRoot->Finish();
}

void GameScreenCombatNew::ResumeAutoCamera()
{
    if (CombatCameraControl* camera = CombatCameraControl::Instance()) camera->ResumeAutoCenter();
}

} // namespace kelmor
