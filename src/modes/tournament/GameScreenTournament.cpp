#include "modes/tournament/GameScreenTournament.h"

#include "battle/flow/CombatMgr.h"
#include "battle/flow/Replays.h"
#include "config/Configurations.h"
#include "core/ButtonMgr.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Texture.h"
#include "engine/draw/Theme.h"
#include "modes/tournament/TournamentHeroSelect.h"
#include "player/Player.h"
#include "ui/UIUtility.h"

#include <map>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<float> kPolls{"TournamentUpdateInterval", 5};
const Setting<bool> kReplays{"EnabelTournamentReplayButton", false};
const Setting<int> kDefenceScore{"TournamentTeamDefenseScore", 2}, kMatching{"TournamentMatchingDelay", 0};
constexpr std::size_t kTeam = 5, kPlayers = 8;

std::optional<UIBattlePlayerHeroInfo> CardOf(const TournamentHero& hero, HeroItemStatus status)
{
    auto card = CreateUIBattlePvePlayerHeroInfo(status, hero.hero, true);
    if (!card) return card;
    card->power = hero.hero->power;
    card->starRating = 0; // equal for all
    return card;
}

// Heroes in `banned` are greyed, as are those that are banned already.
std::vector<UIBattlePlayerHeroInfo> CardsOf(const TournamentParticipant& side, const std::vector<std::string>& banned = {})
{
    std::vector<UIBattlePlayerHeroInfo> cards;
    for (const TournamentHero& hero : side.heroes) {
        const bool isOut = hero.ban || Contains(banned, hero.hero->id);
        if (auto card = CardOf(hero, isOut ? HeroItemStatus::Invalid : HeroItemStatus::Common))
            cards.push_back(std::move(*card));
    }
    return cards;
}

std::vector<UIBattlePlayerHeroInfo> CardsOf(const TournamentParticipant& side, const TournamentTeam& team)
{
    std::vector<UIBattlePlayerHeroInfo> cards;
    for (const ProxyDefHero& defender : team.defenderTeam->heros) {
        const auto hero = std::ranges::find_if(side.heroes, [&](const auto& one) { return one.hero->id == defender.id; });
        if (hero == side.heroes.end()) continue;
        // A hero that fell in an attack still defends.
        const bool isDead = hero->isDeath && team.state != TTS_DEFENDING;
        if (auto card = CardOf(*hero, isDead ? HeroItemStatus::Dead : HeroItemStatus::Common))
            cards.push_back(std::move(*card));
    }
    return cards;
}

const char* NameOf(TournamentFieldPhase round)
{
    return round == TFP_FINAL     ? "TOURNAMENT/ROUND_4"
           : round == TFP_SEMI    ? "TOURNAMENT/ROUND_3"
           : round == TFP_QUARTER ? "TOURNAMENT/ROUND_1"
                                  : "";
}
} // namespace

// ---- players

void UITournamentPlayerInfoItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::playerName, &Self::allianceName, &Self::power>();
}

void UITournamentPlayerInfoItem::Show(const TournamentParticipant& player)
{
    icon->Show(player.protrait, player.protraitFrame, player.level);
    playerName->SetText(Text::Plain(player.name));
    allianceName->SetText(Text::Plain(player.allianceName));
    power->SetText(Text("REPORT/POWER", {UIUtility::NumFormat(player.power)}));
}

void UITournamentGlobalInfoItem::Describe(Type<Self>& type) { type.Parts<&Self::icon, &Self::playerName>(); }

bool UITournamentGlobalInfoItem::Show(const UITournamentGlobalInfo& player)
{
    m_isOwn = player.isOwn;
    icon->Show(player.icon, player.iconFrame);
    playerName->SetText(Text::Plain(player.playerName));
    Changed();
    return true;
}

void UITournamentGlobalInfoItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (m_isOwn) canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 4);
}

void UITournamentGlobalItem::Describe(Type<Self>& type) { type.Parts<&Self::Items>(); }

void UITournamentGlobalItem::Created()
{
    Items->SetRoom({270, 820});
    Items->perLine = 1;
}

void UITournamentGlobalItem::Show(const TournamentMgr& tournament)
{
    const std::string me = Me().UserId();
    m_players.clear();
    for (const TournamentSquad& squad : tournament.Field().squads) {
        if (squad.fieldPhase != TFP_QUARTER) continue;
        std::vector<TournamentParticipant> opponents = squad.participants; // neighbours, wherever the server seats them
        std::ranges::stable_sort(opponents, {}, [](const TournamentParticipant& one) { return one.pos.Get(); });
        for (const TournamentParticipant& one : opponents)
            m_players.push_back({.userId = one.userId,
                                 .playerName = one.name,
                                 .icon = one.protrait,
                                 .iconFrame = one.protraitFrame,
                                 .LastPhase = tournament.GetLastPhaseByUserId(one.userId),
                                 .isOwn = one.userId == me});
    }
    Items.Show(m_players);
    Changed();
}

// Each column is half as long as the one before. A golden line leads from each winner to the next place.
void UITournamentGlobalItem::Draw(Canvas& canvas, const Rect& area) const
{
    if (m_players.size() != kPlayers) return;
    constexpr float kPitch = 104, kCell = 92, kThick = 5, kLess = 78;
    constexpr std::array<float, 4> kColumns{270, 340, 420, 532}; // right edges of cards and portraits
    const auto y = [&](int round, std::size_t place) {
        const float each = static_cast<float>(1 << round);
        return area.y + kCell / 2 + kPitch * ((each - 1) / 2 + each * static_cast<float>(place));
    };
    const auto line = [&](float x, float top, float right, float bottom, bool isLit) {
        canvas.Fill(Shape::Box({x, top, right - x, bottom - top}, 0),
                    isLit ? theme::kGold : theme::kMuted.Mixed(theme::kInset, 0.4f));
    };
    for (int round = 0; round < 3; ++round) { // dark lines first
        for (const bool isLit : {false, true})
            for (std::size_t i = 0; i < m_players.size(); ++i) {
                const std::size_t place = i >> round;
                const bool isThere = m_players[i].LastPhase >= round + 1, goesOn = m_players[i].LastPhase >= round + 2;
                if (isLit ? !isThere || !goesOn : i % (std::size_t{1} << round) != 0) continue;
                const float from = area.x + kColumns[static_cast<std::size_t>(round)], middle = from + 14;
                const float own = y(round, place), next = y(round + 1, place / 2);
                line(from, own - kThick / 2, middle, own + kThick / 2, isLit);
                line(middle - kThick, std::min(own, next) - kThick / 2, middle, std::max(own, next) + kThick / 2, isLit);
                line(middle - kThick, next - kThick / 2, middle + 10, next + kThick / 2, isLit);
            }
    }
    const auto placeOf = [&](int round, std::size_t place) {
        const float size = round == 3 ? kLess : 52, right = area.x + kColumns[static_cast<std::size_t>(round)];
        return Rect{right - size, y(round, place) - size / 2, size, size};
    };
    for (int round = 1; round < 4; ++round)
        for (std::size_t place = 0; place < kPlayers >> round; ++place) {
            const Rect there = placeOf(round, place);
            DrawPrizes(canvas, {there.x, there.Bottom() + 8}, round);
        }
    for (std::size_t i = 0; i < m_players.size(); ++i)
        for (int round = 1; round < 4 && m_players[i].LastPhase >= round + 1; ++round) {
            const Rect there = placeOf(round, i >> round);
            UIPortrait::Paint(canvas, there, m_players[i].icon, m_players[i].iconFrame);
            if (m_players[i].LastPhase == TFP_END && round == 3) DrawChampion(canvas, there);
        }
}

// The prizes for reaching this column of the bracket.
void UITournamentGlobalItem::DrawPrizes(Canvas& canvas, Vec2 top, int round)
{
    constexpr float kSize = 24, kGap = 2, kEach = 32;
    const ResTournamentReward prize = TournamentResMgr::GetTournamentReward(TournamentTitle(TRT_QUARTER + round - 1));
    for (const Thing& thing : ThingsOf(InfosOf(prize.rewards))) {
        if (const TexturePtr icon = Atlas::Default()->Find(thing.icon)) icon->Paint(canvas, {top.x, top.y, kSize, kSize});
        if (thing.count > 1) {
            const TextBlock count(std::to_string(thing.count), {.size = theme::kSmallSize, .color = theme::kMuted}, {});
            count.Draw(canvas, {top.x + kSize + kGap, top.y + (kSize - count.Size().y) / 2});
        }
        top.y += kEach;
    }
}

void UITournamentGlobalItem::DrawChampion(Canvas& canvas, const Rect& portrait)
{
    constexpr float kCrown = 46;
    const Vec2 middle = portrait.Center();
    canvas.Outline(Shape::Oval(portrait.Grown(5)), theme::kGold, 5);
    if (const TexturePtr crown = Atlas::Default()->Find("icon_crown"))
        crown->Paint(canvas, {middle.x - kCrown / 2, portrait.y - kCrown - 4, kCrown, kCrown});
    const TextBlock words(UIUtility::GetLocal("TOURNAMENT/CHAMPION"),
                          {.size = theme::kSmallSize, .bold = true, .color = theme::kGold}, {{112, 34}, Overflow::Shrink, 1});
    words.Draw(canvas, {middle.x - words.Size().x / 2, portrait.y - kCrown - 36});
}

// ---- to ban

bool UITournamentHeroItem::Show(const UIBattlePlayerHeroInfo& hero)
{
    GetObject().SetName("TournamentHero_" + hero.id);
    ButtonMgr::RegisterUI("EditTeamRelease_" + hero.id, *this);
    return UIBattlePlayerHeroItem::Show(hero);
}

void UITournamentHeroItem::Tapped()
{
    if (!m_isEmpty) SendUp(OnHeroReserveClicked_, heroID());
}

void UITournamentBanItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::oppItem, &Self::ownItem, &Self::oppGrid, &Self::ownGrid>();
    type.Button<&Self::readBtn>(&Self::HandleReadyButtonClick, "TournamentBan");
    type.Text<&Self::readBtn>("TOURNAMENT/READY");
    type.On(OnHeroReserveClicked_, &Self::Choose);
}

void UITournamentBanItem::Created()
{
    oppGrid->SetRoom({760, 248});
    ownGrid->SetRoom({760, 248});
}

void UITournamentBanItem::Show(const TournamentMgr& tournament)
{
    const TournamentParticipant *own = tournament.GetLastOwnInfo(), *other = tournament.GetLastOppInfo();
    if (!own || !other) return;
    ownItem->Show(*own);
    oppItem->Show(*other);
    const RowsOptions all{.fillTo = TournamentMgr::GetMaxApplyCount(), .keepPlace = true};
    ownGrid.Show(CardsOf(*own), all);
    oppGrid.Show(CardsOf(*other, tournament.Bans()), all);
    readBtn->GetObject().SetActive(!own->setupReady);
    readBtn->SetRole(tournament.Bans().size() == 2 ? ButtonRole::Main : ButtonRole::Quiet);
}

void UITournamentBanItem::Choose(const std::string& id)
{
    TournamentMgr& tournament = TournamentMgr::Instance();
    const TournamentParticipant* own = tournament.GetLastOwnInfo();
    if (own && !own->setupReady && ButtonMgr::NotifyButtonActivate("EditTeamRelease_" + id)) tournament.HeroBanSelected(id);
}

void UITournamentBanItem::HandleReadyButtonClick()
{
    TournamentMgr& tournament = TournamentMgr::Instance();
    if (tournament.Bans().size() == 2)
        tournament.SendBan();
    else
        Toast("TOURNAMENT/TIP_BAN_NOT_READY_OK", MessageType::Warning);
}

// ---- to place

void UITournamentDepolyItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::labPower1, &Self::labPower2, &Self::defenseGrid1, &Self::defenseGrid2>();
    type.Button<&Self::deploy1Btn>(&Self::Edit1, "TournamentDefence_1");
    type.Button<&Self::deploy2Btn>(&Self::Edit2, "TournamentDefence_2");
    type.Button<&Self::readyBtn>(&Self::HandleReadyButtonClick, "TournamentReady");
    type.Text<&Self::deploy1Btn>("TOURNAMENT/PLACE");
    type.Text<&Self::deploy2Btn>("TOURNAMENT/PLACE");
    type.Text<&Self::readyBtn>("TOURNAMENT/READY");
}

void UITournamentDepolyItem::Created()
{
    for (const Rows<UITeamMemberItem>& grid : {defenseGrid1, defenseGrid2}) grid->SetRoom({560, 118});
}

void UITournamentDepolyItem::Show(const TournamentMgr& tournament)
{
    const TournamentParticipant* own = tournament.GetLastOwnInfo();
    if (!own) return;
    std::array<std::vector<UIBattlePlayerHeroInfo>, 2> teams;
    for (const TournamentTeam& team : own->defenses)
        if (team.pos == 1 || team.pos == 2) teams[static_cast<std::size_t>(team.pos) - 1] = CardsOf(*own, team);
    m_isComplete = teams[0].size() == kTeam && teams[1].size() == kTeam;
    const std::string team = UIUtility::GetLocal("BATTLE_LABEL_TEAM");
    labPower1->SetText(team + " A");
    labPower2->SetText(team + " B");
    defenseGrid1.Show(std::move(teams[0]), {.fillTo = static_cast<int>(kTeam)});
    defenseGrid2.Show(std::move(teams[1]), {.fillTo = static_cast<int>(kTeam)});
    for (const Ref<UIButton>& button : {deploy1Btn, deploy2Btn, readyBtn}) button->GetObject().SetActive(!own->deployReady);
    readyBtn->SetRole(m_isComplete ? ButtonRole::Main : ButtonRole::Quiet);
}

void UITournamentDepolyItem::HandleReadyButtonClick()
{
    if (m_isComplete)
        TournamentMgr::Instance().SendDeploy();
    else
        Toast("TOURNAMENT/TIP_DEPLOY_NOT_READY_OK", MessageType::Warning);
}

// ---- to attack

void UITournamentBattleItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::labState, &Self::heroesGrid>();
    type.Button<&Self::attackButton>(&Self::HandleAttackButtonClick);
    type.Text<&Self::attackButton>("TOURNAMENT/ATTACK");
}

void UITournamentBattleItem::Created() { heroesGrid->SetRoom({560, 118}); }

bool UITournamentBattleItem::Show(const UITournamentBattleInfo& team)
{
    m_defenderPos = team.defenderPos;
    attackButton->SetName("TournamentAttack_" + std::to_string(team.defenderPos));
    attackButton->GetObject().SetActive(team.canAttack);
    labState->GetObject().SetActive(!team.canAttack);
    labState->SetText(Text(team.status == TTS_DEFENDING ? "TOURNAMENT/DEFENDING"
                           : team.status == TTS_SUCCESS ? "TOURNAMENT/HELD"
                                                        : "TOURNAMENT/FALLEN"));
    heroesGrid->SetAlpha(team.canAttack ? 1 : 0.6f);
    heroesGrid.Show(team.heroList, {.fillTo = static_cast<int>(kTeam)});
    return true;
}

void UITournamentBattleItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
}

void UITournamentBattleView::Describe(Type<Self>& type)
{
    type.Parts<&Self::oppItem, &Self::ownItem, &Self::labSore1, &Self::labSore2, &Self::items>();
}

void UITournamentBattleView::Created()
{
    items->SetRoom({780, 580});
    items->perLine = 1;
}

void UITournamentBattleView::Show(const TournamentMgr& tournament)
{
    const TournamentSquad* squad = tournament.GetLastSquad();
    const TournamentParticipant *own = tournament.GetLastOwnInfo(), *other = tournament.GetLastOppInfo();
    if (!own || !other) return;
    ownItem->Show(*own);
    oppItem->Show(*other);
    labSore1->SetText(std::to_string(own->score));
    labSore2->SetText(std::to_string(other->score));
    std::vector<UITournamentBattleInfo> teams;
    for (const TournamentParticipant* side : {other, own}) // the opponent's defences first: they can be attacked
        for (const TournamentTeam& team : side->defenses)
            teams.push_back({.isOwn = side == own,
                             .canAttack = side == other && team.state == TTS_DEFENDING && squad->squadPhase == TSP_BATTLE,
                             .power = team.power,
                             .defenderPos = team.pos,
                             .status = team.state,
                             .heroList = CardsOf(*side, team)});
    items.Show(std::move(teams), {.keepPlace = true});
}

// ---- all of it

void UITournamentFieldView::Describe(Type<Self>& type)
{
    type.Parts<&Self::phaseLabel, &Self::stateLabel, &Self::titleLabel, &Self::globalRoot, &Self::banRoot, &Self::depolyRoot,
               &Self::battleRoot>();
}

void UITournamentFieldView::Show(const TournamentMgr& tournament)
{
    const TournamentSquad* squad = tournament.GetLastSquad();
    const TournamentParticipant* own = tournament.GetLastOwnInfo();
    globalRoot->Show(tournament);
    Cancel(&Self::SendUpdate);
    if (!squad || !own) return ShowNoMatch();
    const TournamentSquadPhase step = squad->squadPhase;
    const auto fill = [&](const auto& panel, bool isOn) {
        panel->GetObject().SetActive(isOn);
        if (isOn) panel->Show(tournament);
    };
    fill(banRoot, step == TSP_BAN);
    fill(depolyRoot, step == TSP_DEPLOY);
    fill(battleRoot, step == TSP_BATTLE || step == TSP_END);
    const bool isOver = own->rank != 0;
    phaseLabel->SetText(Text(NameOf(squad->fieldPhase)));
    titleLabel->Show(isOver ? Deadline() : tournament.StepEnd(step),
                     step == TSP_BAN      ? "TOURNAMENT/SETUP_PHASE"
                     : step == TSP_DEPLOY ? "TOURNAMENT/DEPLOY_PHASE"
                                          : "TOURNAMENT/BATTLE_PHASE",
                     &Self::StepIsOver);
    stateLabel->GetObject().SetActive(isOver);
    stateLabel->SetText(Text(own->rank == 1 ? "TOURNAMENT/WON" : "TOURNAMENT/ELIMINATED"));

    // While the player waits for the opponent or for the next match, the server is asked again.
    Cancel(&Self::SendFieldDetail);
    const bool isReady = step == TSP_BAN      ? own->setupReady.Get()
                         : step == TSP_DEPLOY ? own->deployReady.Get()
                                              : step != TSP_NONE;
    const bool isIn =
        own->rank != 2 && tournament.Field().phase != TFP_END && tournament.GetLastPhaseByUserId(own->userId) != TFP_END;
    if (isReady && isIn && kPolls > 0) Later(kPolls, &Self::SendFieldDetail);
}

// The matches have begun, but the player's opponent isn't known yet.
void UITournamentFieldView::ShowNoMatch()
{
    for (Object* part : {&banRoot->GetObject(), &depolyRoot->GetObject(), &battleRoot->GetObject(), &stateLabel->GetObject()})
        part->SetActive(false);
    phaseLabel->SetText(Text("PLAYER/UPDATING"));
    titleLabel->Show(Deadline());
    Cancel(&Self::SendFieldDetail); // the server refuses it without a match
    if (kPolls > 0) Later(kPolls, &Self::SendUpdate);
}

void UITournamentFieldView::Disabled()
{
    Cancel(&Self::SendFieldDetail);
    Cancel(&Self::SendUpdate);
}

void GameScreenTournament::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelParticipants, &Self::labelTime, &Self::labWarning, &Self::offcourtRoot, &Self::applyHeroesGrid,
               &Self::fieldRoot>();
    type.Part<&Self::resPanel>(ShowsResources({GameTournamentToken, GameGemCurrency}));
    type.Text<&Self::labelTiltle>("TOURNAMENT/TITLE");
    type.Button<&Self::exitBtn>([] { SwitchOut(); }, "TournamentExit");
    type.Button<&Self::modifyBtn>(&Self::OnButtonModifyClicked, "TournamentModify");
    type.Button<&Self::btnHistory>(&Self::OnButtonHistoryClicked, "TournamentHistory");
    type.Button<&Self::btnRetreat>(&Self::OnButtonRetreatClicked, "TournamentRetreat");
    type.Button<&Self::btnRule>(&Self::ShowRules);
    type.Text<&Self::modifyBtn>("TOURNAMENT/MODIFY");
    type.Text<&Self::btnHistory>("TOURNAMENT/HISTORY");
    type.Text<&Self::btnRetreat>("TOURNAMENT/RETREAT");
}

void GameScreenTournament::Created()
{
    exitBtn->TakeBackKey();
    applyHeroesGrid->SetRoom({760, 256});
}

void GameScreenTournament::Attach(TournamentMgr& tournament)
{
    Follow(tournament.OnUpdate, &Self::Changed);
    tournament.SendUpdate();
}

void GameScreenTournament::Fill(TournamentMgr& tournament)
{
    if (!tournament.HasApply()) return SwitchOut(); // the tournament is over, or another one has begun
    const bool isField = tournament.GetTournamentPhase() != TGP_APPLY;
    offcourtRoot->GetObject().SetActive(!isField);
    fieldRoot->GetObject().SetActive(isField);
    btnRetreat->GetObject().SetActive(tournament.CanRetreat());
    btnHistory->GetObject().SetActive(kReplays && !tournament.Field().battles.empty());
    modifyBtn->GetObject().SetActive(!isField);
    if (isField) {
        fieldRoot->Show(tournament);
        return tournament.ReqRewards();
    }
    labelParticipants->SetText(Text("TOURNAMENT/PARTICI_NUM_DESC", {std::to_string(tournament.GetParticipantsCount())}));
    const bool isUpdating = tournament.ApplyEnd().HasPassed();
    labelTime->GetObject().SetActive(!isUpdating);
    labelTime->Show(isUpdating ? Deadline() : tournament.ApplyEnd(), "TOURNAMENT/APPLY_TIME_DESC", &Self::TimeIsUp);
    labWarning->GetObject().SetActive(isUpdating ||
                                      (tournament.ApplyEnd() && std::cmp_less(tournament.GetParticipantsCount(), kPlayers)));
    labWarning->SetText(Text(isUpdating ? "PLAYER/UPDATING" : "TOURNAMENT/WAIT"));
    if (isUpdating && !IsPending(&Self::SendUpdate)) Later(kMatching + 1, &Self::SendUpdate);
    if (const TournamentParticipant* person = tournament.GetPersonData())
        applyHeroesGrid.Show(CardsOf(*person), {.fillTo = TournamentMgr::GetMaxApplyCount()});
}

void GameScreenTournament::OnButtonModifyClicked()
{
    GameUI::SwitchWhenIdle("TournamentHeroSelect", TournamentHeroes::Enter());
}
void GameScreenTournament::OnButtonHistoryClicked()
{
    kelmor::Show(TournamentReplays{TournamentMgr::Instance().Field().battles});
}
void GameScreenTournament::ShowRules() { ShowTournamentRules(); }

// ---- past fights

std::vector<UITournamentReplayItemInfo> ReplaysOf(const std::vector<TournamentBattle>& battles)
{
    const std::string me = Me().UserId();
    std::vector<TournamentFieldPhase> rounds;
    for (const TournamentBattle& battle : battles)
        if ((battle.attackId == me || battle.defendId == me) && !Contains(rounds, battle.phase)) rounds.push_back(battle.phase);
    std::vector<UITournamentReplayItemInfo> rows;
    for (const TournamentFieldPhase round : rounds) {
        int ownScore = 0, score = 0, kills = 0, attackTime = 0, defenceTime = 0;
        if (const TournamentSquad* squad = TournamentMgr::Instance().GetSquadByFieldPhase(round))
            for (const TournamentParticipant& one : squad->participants) (one.userId == me ? ownScore : score) = one.score;
        std::vector<UITournamentReplayItemInfo> attacks, defences;
        for (const TournamentBattle& battle : battles) {
            if (battle.phase != round) continue;
            const bool isAttack = battle.attackId == me;
            if (!isAttack && battle.defendId != me) continue;
            auto& list = isAttack ? attacks : defences;
            (isAttack ? attackTime : defenceTime) += battle.duration;
            kills += isAttack ? battle.defendKill : battle.attackKill;
            list.push_back({.battleId = battle.battleId,
                            .text = Text(isAttack ? "TOURNAMENT/ATTACK_NUMBER" : "TOURNAMENT/DEFENCE_NUMBER",
                                         {std::to_string(list.size() + 1), std::to_string(int(battle.attackKill)),
                                          std::to_string(int(battle.defendKill))})});
        }
        rows.push_back({.text = Text("TOURNAMENT/ROUND_RESULT",
                                     {UIUtility::GetLocal(NameOf(round)), std::to_string(ownScore), std::to_string(score),
                                      std::to_string(attackTime), std::to_string(defenceTime)}),
                        .isRound = true});
        std::ranges::move(attacks, std::back_inserter(rows));
        // Points that come from no fight: for the opponent's defences that the player hasn't attacked.
        const int spared = score - kills;
        if (kDefenceScore > 0 && spared > 0 && spared % kDefenceScore == 0)
            rows.insert(rows.end(), static_cast<std::size_t>(spared / kDefenceScore), {.text = "TOURNAMENT/TIP_ATTACKER"});
        std::ranges::move(defences, std::back_inserter(rows));
    }
    return rows;
}

bool UITournamentReplayItem::Show(const UITournamentReplayItemInfo& info)
{
    m_battleId = info.battleId;
    SetText(info.text);
    SetRole(info.battleId > 0 ? ButtonRole::Usual : ButtonRole::Quiet);
    SetClickable(info.battleId > 0);
    SetName("TournamentReplay_" + std::to_string(info.battleId));
    return true;
}

void GameDialogTournamentReplay::Describe(Type<Self>& type)
{
    type.Text<&Self::titleLabel>("TOURNAMENT/HISTORY");
    type.Parts<&Self::gridRoot>();
    type.Button<&Self::closeBtn>(&Self::Leave);
    type.On(OnReplayButtonClick_, &Self::Watch);
}

void GameDialogTournamentReplay::Created()
{
    gridRoot->SetRoom({780, 620});
    gridRoot->perLine = 1;
}

// Each side with its player. The local player may be the defender.
static std::shared_ptr<const UIReplayInfo> SidesOf(const TournamentBattle& battle)
{
    const TournamentSquad* squad = TournamentMgr::Instance().GetSquadByFieldPhase(battle.phase);
    const auto find = [squad](std::string_view userId) {
        const auto* one = squad ? FindIn(squad->participants, userId, &TournamentParticipant::userId) : nullptr;
        UIReplayPlayerInfo player;
        if (!one) return player;
        player.userId = one->userId;
        player.name = one->name;
        player.icon = one->protrait;
        player.iconFrame = one->protraitFrame;
        player.level = one->level;
        return player;
    };
    const auto info = std::make_shared<UIReplayInfo>();
    info->attacker = find(battle.attackId);
    info->defender = find(battle.defendId);
    return info;
}

void GameDialogTournamentReplay::Watch(const std::int64_t& battleId)
{
    const auto* battle = FindIn(Info().battles, battleId, &TournamentBattle::battleId);
    const auto info = battle ? SidesOf(*battle) : nullptr;
    Reply(true);
    CombatMgr::Instance().RequestCombatReplay(battleId, RM_InstantReplay, info);
}

} // namespace kelmor
