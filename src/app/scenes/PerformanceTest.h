#pragma once

#include "engine/Template.h"
#include "ui/tools/TestPanel.h"

// Measures many objects, and creating and destroying them. The scene defines the objects.
//     ./play --scene Performance
namespace kelmor
{

class PerformanceTestMgr : public TestPage
{
    COMPONENT(PerformanceTestMgr)
    struct TestObjectCfg
    {
        std::string name;
        std::vector<Ref<Object>> templates; // one is chosen each time; an empty entry creates nothing
        int initialNum = 10, batchNum = 10;
        Ref<Object> root; // empty: creates one
        using Members = MemberList<&TestObjectCfg::name, &TestObjectCfg::templates, &TestObjectCfg::initialNum,
                                   &TestObjectCfg::batchNum, &TestObjectCfg::root>;
    };
    std::vector<TestObjectCfg> cfgs;
    Vec3 center{0}, extents{10, 0, 10}; // the area in which objects are placed
    int targetFrameRate = 1000;

    Object* RandomCreateOne(const TestObjectCfg& cfg) const;
    static void RandomDestroyOne(Object& root);
    void Tell(TestPanel& panel) override;

protected:
    void Started() override;
    void Destroyed() override;

private:
    void RandomCreate(const TestObjectCfg& cfg, int count) const;
    int m_usualFrameRate = 0;
};

} // namespace kelmor
