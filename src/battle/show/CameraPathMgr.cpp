#include "battle/show/CameraPathMgr.h"

#include "config/Session.h"
#include "engine/Text.h"

#include <map>
#include <string>

namespace kelmor
{
namespace
{
Session<std::map<std::string, Ref<CameraPathAnimator>>> s_paths;
}

void CameraPathMgr::AddCameraPath(std::string_view name, CameraPathAnimator& path) { (*s_paths)[ToLower(name)] = path; }

CameraPathAnimator* CameraPathMgr::GetAnimPath(std::string_view name)
{
    const auto known = s_paths->find(ToLower(name));
    CameraPathAnimator* path = known == s_paths->end() ? nullptr : known->second.Get();
    return path && path->GetObject().IsActive() ? path : nullptr; // the last battlefield still exists, but is inactive
}

void CameraPathLocator::Enabled()
{
    if (auto* path = GetObject().Get<CameraPathAnimator>()) CameraPathMgr::AddCameraPath(GetObject().Name(), *path);
}

} // namespace kelmor
