#pragma once

#include "config/SheetSource.h"

namespace kelmor
{

// Reads design sheets from the bundle "design" while it is loaded.
class BundleSheets final : public SheetSource
{
public:
    std::shared_ptr<const std::string> Read(std::string_view asset) override;
    std::vector<std::string> Names() override;
};

} // namespace kelmor
