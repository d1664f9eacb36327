#include "app/scenes/PerformanceTest.h"

#include "engine/FrameRate.h"
#include "engine/Random.h"
#include "engine/draw/Theme.h"
#include "ui/tools/DebugDraw.h"

#include <fmt/format.h>

namespace kelmor
{

void PerformanceTestMgr::Describe(Type<Self>& type)
{
    type.Fields<&Self::cfgs, &Self::center, &Self::extents, &Self::targetFrameRate>();
}

void PerformanceTestMgr::Started()
{
    m_usualFrameRate = FrameRate::Target();
    FrameRate::SetTarget(targetFrameRate);
    for (TestObjectCfg& cfg : cfgs) {
        if (!cfg.root) cfg.root = Object::Make(cfg.name, &GetObject());
        RandomCreate(cfg, cfg.initialNum);
    }
}
void PerformanceTestMgr::Destroyed()
{
    if (m_usualFrameRate > 0) FrameRate::SetTarget(m_usualFrameRate);
}

Object* PerformanceTestMgr::RandomCreateOne(const TestObjectCfg& cfg) const
{
    if (cfg.templates.empty()) return nullptr;
    const auto which = static_cast<std::size_t>(Random::Whole(0, static_cast<int>(cfg.templates.size())));
    if (!cfg.templates[which]) return nullptr;
    Object& made = CopyOf(*cfg.templates[which], cfg.root.Get());
    const float far = std::cbrt(Random::Real(0, 1)); // evenly distributed in a sphere
    made.SetLocalPosition(center + Random::Direction() * far * extents);
    made.SetActive(true);
    return &made;
}

void PerformanceTestMgr::RandomCreate(const TestObjectCfg& cfg, int count) const
{
    for (int i = 0; i < count; ++i) RandomCreateOne(cfg);
}

void PerformanceTestMgr::RandomDestroyOne(Object& root)
{
    const auto& children = root.Children();
    if (!children.empty())
        children[static_cast<std::size_t>(Random::Whole(0, static_cast<int>(children.size())))]->DestroyNow();
}

void PerformanceTestMgr::Tell(TestPanel& panel)
{
    using enum TestPanel::Width;
    for (const TestObjectCfg& cfg : cfgs) {
        if (!cfg.root) continue; // created in the next frame
        Object& root = *cfg.root;
        if (panel.Button(fmt::format("{} ({}) +1", cfg.name, root.Children().size()))) RandomCreateOne(cfg);
        if (panel.Button("+" + std::to_string(cfg.batchNum), true, Part)) RandomCreate(cfg, cfg.batchNum);
        if (root.Children().empty()) continue;
        panel.Beside();
        if (panel.Button("-1", true, Part)) RandomDestroyOne(root);
        panel.Beside();
        if (panel.Button("-" + std::to_string(cfg.batchNum), true, Part))
            for (int i = 0; i < cfg.batchNum; ++i) RandomDestroyOne(root);
        panel.Beside();
        if (panel.Button("--", true, Part)) root.ClearChildren();
    }
    const Vec3 corners[]{{-1, 0, -1}, {1, 0, -1}, {1, 0, 1}, {-1, 0, 1}};
    for (int i = 0; i < 4; ++i) // the edges of the area
        DebugRender::Instance().DrawLine(theme::kBad, center + corners[i] * extents, center + corners[(i + 1) % 4] * extents);
}

} // namespace kelmor
