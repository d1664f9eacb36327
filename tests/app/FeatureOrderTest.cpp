#include "app/Features.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

std::string s_order;

using FeatureOrderTest = EngineTest;
TEST_F(FeatureOrderTest, FeaturesRegisterInTheSameOrderInEachClone)
{
    TheGame();
    EXPECT_EQ(s_order, "alliance shop");
}

// Compiled files may come from other clones through the compiler's cache. These two say so. They stand at the end, because the
// lines after them are numbered wrongly.
#line 1 "/clones/second/src/alliance/FeatureOrderTest.cpp"
const Feature alliance = [](Game&) { s_order += "alliance "; };
#line 1 "/clones/first/src/shop/FeatureOrderTest.cpp"
const Feature shop = [](Game&) { s_order += "shop"; };

} // namespace
} // namespace kelmor
