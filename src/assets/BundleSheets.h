#pragma once

#include "config/SheetSource.h"

namespace kelmor
{

// Design sheets out of the bundle "design", as long as it is loaded.
class BundleSheets final : public SheetSource
{
public:
    std::shared_ptr<const std::string> Read(std::string_view asset) override;
    std::vector<std::string> Names() override;
};

} // namespace kelmor
