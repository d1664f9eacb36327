#include "config/Compression.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "config/SheetTable.h"
#include "support/HostileRecord.h"
#include "tests/config/ConfigTest.h"

namespace kelmor
{
namespace
{
constexpr int kRounds = 100'000;

class LongConfig : public ConfigTest
{
protected:
    LongConfig() { SetLogLevel(4); } // nothing
    ~LongConfig() override { SetLogLevel(0); }
    std::string Mutated(std::string text)
    {
        Mutate(text, random);
        return text;
    }
    std::mt19937 random{20'240'101};
};

struct Row
{
    int id = 0;
    std::string name, group;
    std::vector<float> factors;
    std::vector<int> counts;
};

TEST_F(LongConfig, MutatedSheetsOpenOrAreRefused)
{
    const std::string base =
        ",Id,Name,ab group id,Factors,Count 1,Count 2\na,1,one,,1;2.5,3,\na,7,first,B,,,4\nb,7,last,,x;,5,6\n";
    const std::string over = ",Id,Name,ab group id,Factors,Count 1,Count 2\na,<remove>1,,,,,\na,7,<empty>,,9,,\nc,8,new,,,,\n";
    const std::string packedBase = PackSheet(base, "S"), packedOver = PackSheet(over, "S_X");
    Spreadsheet::SetOverrideSuffix("_X");
    AbTestMgr::SetLocalPlayer("B", {});

    int opened = 0, refused = 0;
    for (int i = 0; i < kRounds; ++i) {
        const bool isText = i % 4 == 0;
        SetSheetSource(std::make_shared<WrittenSheets>(
            Texts{{isText ? "S" : "Sb", Mutated(isText ? ReplaceAll(base, "\n", "\r\n") : packedBase)},
                  {"S_Xb", i % 3 ? Mutated(packedOver) : packedOver},
                  {"S_X_ADDb", i % 5 ? packedOver : Mutated(packedOver)}}));
        SheetTable<Row> table{"S", [](Columns<Row>& column) {
                                  column("Id", &Row::id).Key();
                                  column("Name", &Row::name);
                                  column("ab group id", &Row::group).TestGroup();
                                  column("Factors", &Row::factors, ';');
                                  column.Numbered(1, ToGap, "Count {}", &Row::counts);
                              }};
        try {
            table.Load();
            for (const Row& row : table) ASSERT_NE(table.Find(row.id), nullptr);
            ++opened;
        } catch (const SheetError&) {
            ++refused;
        }
    }
    EXPECT_GT(opened, kRounds / 10);
    EXPECT_GT(refused, kRounds / 10);
}

TEST_F(LongConfig, MutatedPropertyTextsLoadOrChangeNothing)
{
    const std::string text = "speed=1.5\r\nname=a=b\r\ncolor=#FF0000\r\nempty=\r\nlevel= 12 \r\n";
    int loaded = 0;
    for (int i = 0; i < kRounds; ++i) {
        Configurations store;
        const std::string mutated = Mutated(text);
        loaded += store.Load(mutated, "saved");
        store.GetFloat("speed", 1);
        store.GetColor("color");
        const Properties entries = store.GetEntries({});
        ASSERT_EQ(PropertyFile::ReadString(PropertyFile::SaveString(entries)), entries) << mutated;
    }
    EXPECT_GT(loaded, kRounds / 2);
    EXPECT_LT(loaded, kRounds);
}

TEST_F(LongConfig, MutatedCompressedTextsAreReadOrRefused)
{
    const std::string record =
        *KCompress::CompressString(1, "abcabcabcabcabc, and a tail that can't be shortened: 12345" + std::string(300, 'x'));
    int read = 0;
    for (int i = 0; i < kRounds; ++i) {
        const std::string mutated = Mutated(record);
        if (const auto text = KCompress::DecompressString(mutated)) {
            ++read;
            ASSERT_LE(text->size(), mutated.size() * 255 * 3); // a byte that is no text becomes three
        }
        KCompress::Decompress(1, mutated);
    }
    EXPECT_GT(read, 0);
    EXPECT_LT(read, kRounds);
}

TEST_F(LongConfig, MutatedPricesComeBackInSomeForm)
{
    for (int i = 0; i < kRounds; ++i) EXPECT_FALSE(KUtility::GetFakeDiscount(Mutated("1.234,56 €") + "1", 2).empty());
}

} // namespace
} // namespace kelmor
