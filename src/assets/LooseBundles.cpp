#include "assets/LooseBundles.h"

#include "assets/ResourceMgr.h"

#include <filesystem>
#include <map>

namespace kelmor
{

void UseLooseBundles(const std::string& folder)
{
    using Bundles = std::map<std::string, std::shared_ptr<const Bundle>, std::less<>>;
    const auto open = [folder, bundles = std::make_shared<Bundles>()](std::string_view name) -> const Bundle* {
        const auto known = bundles->find(name);
        if (known != bundles->end()) return known->second.get();
        const std::string path = folder + "/" + std::string(name);
        return bundles->emplace(name, std::filesystem::exists(path) ? Bundle::Open(path) : nullptr).first->second.get();
    };
    ResourceMgr::SetExternalLoader(
        [open](std::string_view bundle, std::string_view name, std::string_view type) {
            const Bundle* found = open(bundle);
            return found ? found->Load(name, type) : nullptr;
        },
        [open](std::string_view bundle) {
            const Bundle* found = open(bundle);
            return found ? found->LoadAll() : std::vector<AssetPtr>();
        });
}

} // namespace kelmor
