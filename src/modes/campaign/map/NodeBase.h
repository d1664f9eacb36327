#pragma once

#include "engine/Renderer.h"
#include "modes/campaign/map/CampaignNode.h"

namespace kelmor
{

// The bases of nodes, by name: meshes, and materials for the number of stars. On an object of the map's scene.
class CampaignNodeMeshMgr : public Component
{
    COMPONENT(CampaignNodeMeshMgr)
    struct MeshFilterInfo
    {
        std::string name; // "EliteBaseLocked"
        Renderer::Look mesh;
        using Members = MemberList<&MeshFilterInfo::name, &MeshFilterInfo::mesh>;
    };
    struct MaterialInfo
    {
        std::string name;
        Color color;
        float cover = 0.45f; // of a figure's own colours: 1 hides them
        using Members = MemberList<&MaterialInfo::name, &MaterialInfo::color, &MaterialInfo::cover>;
    };
    std::vector<MeshFilterInfo> meshInfos;
    std::vector<MaterialInfo> materials;

    static const Renderer::Look* GetMesh(std::string_view name);
    static MaterialPtr GetMaterial(std::string_view name); // shared by all users; null: unknown name

protected:
    void Created() override;

private:
    std::vector<MaterialPtr> m_made; // beside their infos
};

// A node's base: its form by difficulty, its colour by the stars.
class CampaignNodeBaseMaterial : public CampaignNodeActiver
{
    COMPONENT(CampaignNodeBaseMaterial)
    std::string dm = "MAT_MRK_Base_Dark", normalm = "MAT_MRK_Base_Normal";
    std::string bronzem = "MAT_MRK_Nml_Boss_Bronze", sliverm = "MAT_MRK_Nml_Boss_Silver";
    std::string goldm = "MAT_MRK_Nml_Boss_Gold", lockedm = "MAT_MRK_Base_Locked"; // gold of bosses, and of all others

    void SetMesh(const CampaignNode& node, NodeMaterialType type) override;
    void Active(const CampaignNode& node, NodeMaterialType type) override;
    static std::string MeshName(const ResCampaignInfo& info, NodeMaterialType type);
    const std::string& MaterialName(const ResCampaignInfo* info, NodeMaterialType type) const;
};

} // namespace kelmor
