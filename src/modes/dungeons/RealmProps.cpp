#include "modes/dungeons/RealmProps.h"

#include "engine/Engine.h"
#include "engine/Find.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

namespace
{
struct Place
{
    Vec3 place;
    int id;
};
std::vector<Ref<RealmProp>> s_props;
std::vector<Ref<RealmPropDecor>> s_decor;
std::vector<Place> s_waiting;

// Assigns the waiting places to free decorations, in order.
void PlaceDecor()
{
    while (!s_waiting.empty()) {
        const auto* free = FindIn(s_decor, [](const auto& one) { return one && !one->isPlaced; });
        if (!free) return;
        (*free)->isPlaced = true;
        (*free)->id = s_waiting.front().id;
        (*free)->GetObject().SetPosition(s_waiting.front().place);
        s_waiting.erase(s_waiting.begin());
    }
}

void Tell(Name trigger)
{
    for (const Ref<RealmProp>& prop : s_props)
        for (Animator* animator : prop ? prop->GetObject().GetAllBelow<Animator>() : std::vector<Animator*>())
            animator->SetTrigger(trigger);
}
} // namespace

// ---- the decorations

void RealmProp::Enabled() { s_props.emplace_back(*this); }
void RealmProp::Disabled()
{
    std::erase_if(s_props, [this](const auto& one) { return !one || one == this; });
}

void RealmPropDecor::Describe(Type<Self>& type) { type.Fields<&Self::gameTag>(); }
void RealmPropDecor::Enabled()
{
    id = 0;
    isPlaced = false;
    s_decor.emplace_back(*this);
    PlaceDecor();
}
void RealmPropDecor::Disabled()
{
    std::erase_if(s_decor, [this](const auto& one) { return !one || one == this; });
    if (s_decor.empty()) s_waiting.clear(); // the field is gone
}
void RealmPropDecor::BeginFade() const
{
    if (auto* crystal = GetObject().Get<RealmCrystalFader>()) crystal->BeginFade();
}
void RealmPropDecor::Pulse(bool isOn) const
{
    if (auto* emblem = GetObject().Get<RealmEmblemPulse>()) emblem->Pulse(isOn);
}

void RealmPropMgr::OnPropAdvance()
{
    static const Name kAdvance{"Advance"};
    Tell(kAdvance);
}
void RealmPropMgr::OnPropContinuous(bool isOn)
{
    static const Name kContinuous{"Continuous"};
    for (const Ref<RealmProp>& prop : s_props)
        for (Animator* animator : prop ? prop->GetObject().GetAllBelow<Animator>() : std::vector<Animator*>())
            animator->SetBool(kContinuous, isOn);
}
void RealmPropMgr::OnPropReset()
{
    static const Name kReset{"Reset"};
    OnPropContinuous(false);
    Tell(kReset);
}

void RealmPropMgr::ClearDecorPositions()
{
    s_waiting.clear();
    for (const Ref<RealmPropDecor>& decor : s_decor)
        if (decor) decor->isPlaced = false;
}
void RealmPropMgr::AddDecorPosition(const Vec3& place, int id)
{
    s_waiting.push_back({place, id});
    PlaceDecor();
}
RealmPropDecor* RealmPropMgr::GetRealmPropDecor(int id)
{
    const auto* found = FindIn(s_decor, [id](const auto& one) { return one && one->id == id; });
    return found ? found->Get() : nullptr;
}
std::vector<RealmPropDecor*> RealmPropMgr::FindRealmDecors(std::string_view gameTag)
{
    std::vector<RealmPropDecor*> found;
    for (const Ref<RealmPropDecor>& decor : s_decor)
        if (decor && decor->gameTag == gameTag) found.push_back(decor.Get());
    return found;
}

// ---- their colours

void RealmColor::Enabled()
{
    m_parts.clear();
    for (Renderer* part : GetObject().GetAllBelow<Renderer>()) m_parts.emplace_back(*part, part->GetLook().color);
}
void RealmColor::Disabled()
{
    for (const auto& [part, own] : m_parts)
        if (part) part->Override(kMainColor, own);
}
void RealmColor::Show(const Color& color, float share)
{
    for (const auto& [part, own] : m_parts)
        if (part) part->Override(kMainColor, own.Mixed(color, std::clamp(share, 0.0f, 1.0f)));
}

void RealmCrystalFader::Describe(Type<Self>& type) { type.Fields<&Self::color, &Self::seconds>(); }
void RealmCrystalFader::Enabled()
{
    RealmColor::Enabled();
    m_time = 0;
    m_isActive = false;
}
void RealmCrystalFader::Update()
{
    if (!m_isActive) return;
    m_time += static_cast<float>(Clock::Frame());
    const float share = seconds > 0 ? m_time / seconds : 1;
    Show(color, share);
    if (share >= 1) m_isActive = false;
}

void RealmEmblemPulse::Describe(Type<Self>& type) { type.Fields<&Self::restColor, &Self::pulseColor, &Self::seconds>(); }
void RealmEmblemPulse::Enabled()
{
    RealmColor::Enabled();
    m_time = 0;
    m_isActive = false;
    Show(restColor, 1);
}
void RealmEmblemPulse::Update()
{
    if (!m_isActive && m_time <= 0) return;
    m_time += static_cast<float>(Clock::Frame());
    const float half = seconds > 0 ? m_time / (seconds / 2) : 2;
    const float share = seconds > 0 ? std::max(1 - std::abs(1 - half), 0.0f) : m_isActive ? 1.0f : 0.0f;
    Show(restColor.Mixed(pulseColor, share), 1);
    if (half >= 2 && (seconds > 0 || !m_isActive)) m_time = 0; // without a length the pulse lasts until it is switched off
}

} // namespace kelmor
