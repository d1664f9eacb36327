#include "modes/campaign/map/NodeBase.h"

#include "engine/Find.h"
#include "modes/campaign/CampaignRows.h"

namespace kelmor
{

using namespace proto;

static Ref<CampaignNodeMeshMgr> s_forms;

void CampaignNodeMeshMgr::Describe(Type<Self>& type) { type.Fields<&Self::meshInfos, &Self::materials>(); }

void CampaignNodeMeshMgr::Created()
{
    s_forms = *this;
    for (const MaterialInfo& info : materials) {
        const auto material = std::make_shared<Material>();
        material->name = info.name;
        material->Set(kMainColor, info.color);
        material->Set(MaterialKey("_Cover"), info.cover);
        m_made.push_back(material);
    }
}

const Renderer::Look* CampaignNodeMeshMgr::GetMesh(std::string_view name)
{
    if (!s_forms) return nullptr;
    const auto* found = FindIn(s_forms->meshInfos, name, &MeshFilterInfo::name);
    return found ? &found->mesh : nullptr;
}

MaterialPtr CampaignNodeMeshMgr::GetMaterial(std::string_view name)
{
    if (!s_forms) return nullptr;
    const auto* found = FindIn(s_forms->m_made, name, &Material::name);
    return found ? *found : nullptr;
}

// ---- a base

void CampaignNodeBaseMaterial::Describe(Type<Self>& type)
{
    type.Fields<&Self::dm, &Self::normalm, &Self::bronzem, &Self::sliverm, &Self::goldm, &Self::lockedm>();
}

std::string CampaignNodeBaseMaterial::MeshName(const ResCampaignInfo& info, NodeMaterialType type)
{
    const bool isHarder = info.difficulty == CampaignDifficultyElite || info.difficulty == CampaignDifficultyHell;
    return (isHarder ? DifficultyWord(info.difficulty) : "Normal") + (info.isBossNode ? "Boss" : "Base") +
           (type == NodeMaterialType::Gold && !info.isBossNode ? "Locked" : "");
}

void CampaignNodeBaseMaterial::SetMesh(const CampaignNode& node, NodeMaterialType type)
{
    const ResCampaignInfo* info = node.Info();
    auto* renderer = GetObject().Get<Renderer>();
    const Renderer::Look* mesh = info ? CampaignNodeMeshMgr::GetMesh(MeshName(*info, type)) : nullptr;
    if (renderer && mesh) renderer->SetLook(*mesh);
}

const std::string& CampaignNodeBaseMaterial::MaterialName(const ResCampaignInfo* info, NodeMaterialType type) const
{
    if (type == NodeMaterialType::Dark) return dm;
    if (!info || info->difficulty == CampaignDifficultyUnknown) return normalm;
    const std::string& name = type == NodeMaterialType::Bronze   ? bronzem
                              : type == NodeMaterialType::Silver ? sliverm
                              : info->isBossNode                 ? goldm
                                                                 : lockedm;
    return name.empty() ? normalm : name;
}

void CampaignNodeBaseMaterial::Active(const CampaignNode& node, NodeMaterialType type)
{
    if (auto* renderer = GetObject().Get<Renderer>())
        renderer->SetMaterial(CampaignNodeMeshMgr::GetMaterial(MaterialName(node.Info(), type)));
}

} // namespace kelmor
