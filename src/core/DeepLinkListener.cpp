#include "core/DeepLinkListener.h"

#include "engine/Web.h"

namespace kelmor
{

void DeepLinkListener::Describe(Type<Self>& type) { type.On(HandleDeepLink_, &Self::HandleDeepLink); }

void DeepLinkListener::HandleDeepLink(const std::string& param) { Log("{}", AddressForLog(param)); }

} // namespace kelmor
