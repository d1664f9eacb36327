#include "modes/city/life/Walkers.h"

#include "assets/Effects.h"
#include "assets/ResourceMgr.h"
#include "assets/characters/CharacterLoader.h"
#include "collection/awakening/AwakeningMgr.h"
#include "collection/heroes/HeroMgr.h"
#include "config/Version.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Physics.h"
#include "engine/RealLater.h"
#include "engine/ui/UIPainter.h"
#include "modes/city/ManorMgr.h"
#include "player/Player.h"
#include "ui/Entrances.h"
#include "ui/UIScreenBlur.h"
#include "ui/hud/GameUICommon.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

namespace
{
constexpr Vec3 INIT_TROOP_VISUAL_POS{-10000}; // until the behaviour tree places the person
Ref<CityTroopVisual> s_current;

// A light that follows a challenger. Restarts when the challenger becomes visible again.
class ChallengeLight : public Component
{
    PLAIN_COMPONENT(ChallengeLight)

protected:
    void Enabled() override { PlayEffect("fx_enemy_challenge", GetObject()); }
};
} // namespace

// ---- places

void CityTroopVisualPoint::Describe(Type<Self>& type) { type.Fields<&Self::point_tag, &Self::neighbors>(); }

CityTroopVisualPoint* CityTroopVisualPoint::GetFilterFreePoint(std::string_view tag)
{
    const auto all = Object::FindAll<CityTroopVisualPoint>();
    const auto* free = FindIn(all, [tag](const auto* one) { return one->point_tag == tag && !one->Occupy(); });
    return free ? *free : nullptr;
}

// ---- definitions of people

void CityTroopVisualCfg::Describe(kelmor::Type<Self>& type)
{
    type.Fields<&Self::cfg_type, &Self::move_spd, &Self::speical_model, &Self::tag_param, &Self::unit_type>();
}

void CityTroopVisualCfg::CreateCityTroop()
{
    if (std::exchange(m_isCreated, true)) return;
    if (cfg_type == Type::DailyChallenge || cfg_type == Type::SpecialChallenge) {
        if (const Entrance* challenge = Challenge(); challenge && challenge->onUpdate)
            On(challenge->onUpdate(), &Self::UpdateChallenger);
        On(ManorMgr::Instance().onCityLoaded, &Self::UpdateChallenger); // one may have begun since the last visit
        return UpdateChallenger();
    }
    if (cfg_type == Type::PlayerHero && CreateDefender()) return;
    CityTroopVisual::Instance()->CreateCharacter({.character = speical_model, .entityParam = {tag_param, move_spd}});
}

bool CityTroopVisualCfg::CreateDefender()
{
    for (const ProxyDefHero& defender : Me().defInfo.heros) {
        const auto hero = Me().Get<HeroMgr>().Find(defender.id);
        const HeroDef* def = hero ? HeroMgr::GetDef(hero->Id()) : nullptr;
        if (!def || (unit_type != UNIT_NONE && unit_type != def->type)) continue;
        if (!CityTroopVisual::Instance()->PlayerHeroRegister(def->id)) continue;
        CityTroopVisual::Instance()->CreateCharacter({.character = HeroMgr::GetModel(*def, hero->info.star, hero->SkinSlot()),
                                                      .awakeningType = AwakeningMgr::GetAwakeningDisplayed(hero->info),
                                                      .entityParam = {tag_param, move_spd}});
        return true;
    }
    return false;
}

// ---- challengers

const Entrance* CityTroopVisualCfg::Challenge() const
{
    const auto& all = Entrances::All();
    const auto found = all.find(EnumName(cfg_type));
    return found != all.end() && found->second.figure ? &found->second : nullptr;
}

void CityTroopVisualCfg::UpdateChallenger()
{
    const Entrance* challenge = Challenge();
    const auto figure = challenge && challenge->IsOn() ? challenge->figure(false) : std::nullopt;
    if (!figure || figure->model.empty()) {
        if (m_figure) m_figure->Destroy();
        m_figure = nullptr;
        return;
    }
    Cancel(&Self::UpdateChallenger);
    if (challenge->until) RealLater(*this, challenge->until().Remaining(), &Self::UpdateChallenger);
    if (m_isComing || (m_figure && m_model == figure->model && m_hasLight == figure->hasLight)) return;
    if (m_figure) m_figure->Destroy(); // another challenger has come
    m_isComing = true;
    m_model = figure->model;
    m_hasLight = figure->hasLight;
    constexpr float kLarger = 0.2f;
    CityTroopVisual::Instance()->CreateCharacter(
        {.character = figure->model,
         .awakeningType = figure->awakeningType,
         .entityParam = {tag_param, move_spd},
         .onSelected =
             [name = std::string(EnumName(cfg_type))](bool selected) {
                 if (selected && !GameUICommon::IsManorDialogShow() && Entrances::Of(name).IsOn())
                     Entrances::Of(name).open(name);
             },
         .localScaleAdd = kLarger,
         .waits = true,
         .onCreated =
             [self = Ref(this)](Object* created) {
                 if (!self) return;
                 if (created && self->m_hasLight) created->Add<ChallengeLight>();
                 self->m_figure = Ref<Object>(created);
                 self->m_isComing = false;
                 if (created) self->UpdateChallenger(); // the challenge may have ended while the model was loading
             }});
}

// ---- all of them

void CityTroopVisual::Describe(Type<Self>& type) { type.Fields<&Self::m_behavior>(); }

CityTroopVisual* CityTroopVisual::Instance() { return s_current.Get(); }

void CityTroopVisual::Created()
{
    s_current = *this;
    On(ManorMgr::Instance().onCityLoaded, &Self::NotifyManorEntry);
}

void CityTroopVisual::NotifyManorEntry()
{
    s_current = *this;
    if (std::exchange(m_inited, true)) return;
    const auto slots = Object::FindAll<CityTroopVisualCfg>();
    m_totalCount = static_cast<int>(slots.size());
    for (CityTroopVisualCfg* slot : slots) slot->CreateCityTroop();
}

bool CityTroopVisual::PlayerHeroRegister(const std::string& hero)
{
    if (Contains(m_playerHeroes, hero)) return false;
    m_playerHeroes.push_back(hero);
    return true;
}

float CityTroopVisual::TaskProgress() const
{
    if (m_totalCount < 1) return 1;
    const auto coming = static_cast<float>(m_loadingCount) + static_cast<float>(m_loadWaitQueue.size());
    return 1 - coming / static_cast<float>(m_totalCount);
}

void CityTroopVisual::CreateCharacter(SetupParam who)
{
    if (!who.waits && m_loadingCount >= LOADING_THREAD_LIMIT)
        m_loadWaitQueue.push_back(std::move(who));
    else
        Load(std::move(who));
}

void CityTroopVisual::Load(SetupParam who)
{
    using Strategy = CharacterLoader::AssetStrategy;
    m_loadingCount += who.waits ? 0 : 1;
    const std::string character = who.character, awakening = who.awakeningType;
    const Strategy strategy = who.waits ? Strategy::Wait : Strategy::Placeholder;
    const auto loaded = [self = Ref(this), who](const Ref<Object>& figure, bool) {
        if (self)
            self->Loaded(who, figure);
        else if (figure)
            figure->Destroy();
    };
    const auto bundle = KUtility::GetCharacterAssetBundleName(character);
    // No models are available.
    if (!ResourceMgr::Exists() && (!bundle || !ResourceMgr::CanLoad(*bundle))) return Loaded(who, nullptr);
    // The load was refused, so the callback won't be called.
    if (!CharacterLoader::BeginLoad(character, LoadType::City, loaded, {.awakeningType = awakening, .strategy = strategy}))
        Loaded(who, nullptr);
}

void CityTroopVisual::Loaded(const SetupParam& who, const Ref<Object>& figure)
{
    m_loadingCount -= who.waits ? 0 : 1;
    if (figure) {
        CityVisualEntity& entity = SetUp(*figure, who);
        m_entities.emplace_back(entity);
        entity.StartProgress(m_behavior);
    } else {
        LogWarning("CV prefab null error to create visual model: name = {}", who.character);
    }
    if (who.onCreated) who.onCreated(figure.Get());
    LoadNext();
}

void CityTroopVisual::LoadNext()
{
    while (!m_loadWaitQueue.empty() && m_loadingCount < LOADING_THREAD_LIMIT) {
        SetupParam next = std::move(m_loadWaitQueue.front());
        m_loadWaitQueue.pop_front();
        Load(std::move(next));
    }
}

CityVisualEntity& CityTroopVisual::SetUp(Object& figure, const SetupParam& who)
{
    figure.SetParent(&GetObject(), Keep::Local);
    figure.SetPosition(INIT_TROOP_VISUAL_POS);
    figure.SetLocalRotation({1, 0, 0, 0});
    figure.SetLocalScale(figure.LocalScale() + who.localScaleAdd);
    figure.SetLayerOfTree(GetObject().Layer()); // the buildings' layer, so that the camera finds the person
    figure.SetName("EntityOf_" + who.entityParam.target_tag);
    auto& entity = figure.GetOrAdd<CityVisualEntity>();
    entity.init_param = who.entityParam;
    if (!who.onSelected) return entity;
    entity.SetOnSelect(who.onSelected);
    if (!figure.Get<Collider>()) {
        auto& box = figure.Add<BoxCollider>();
        box.size = {2, 4, 2};
        box.center = {0, 2, 0};
    }
    return entity;
}

// ---- invisible people don't walk

void RestsUnseen::Update()
{
    const bool rests = UIPainter::HidesWorld() || UIScreenBlur::IsVisible();
    if (std::exchange(m_rests, rests) == rests) return;
    for (Object* child : std::vector(GetObject().Children())) child->SetActive(!rests);
}

} // namespace kelmor
