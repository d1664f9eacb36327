#include "config/SheetFile.h"
#include "config/SheetSource.h"
#include "config/SheetTable.h"
#include "proto/Record.h"
#include "support/Bench.h"

#include <fmt/format.h>
#include <malloc.h>

using namespace kelmor;

namespace
{

constexpr int kRows = 20'000, kColumns = 40;

struct OneSheet final : SheetSource
{
    std::shared_ptr<const std::string> Read(std::string_view asset) override { return asset == "Bigb" ? bytes : nullptr; }
    std::vector<std::string> Names() override { return {"Bigb"}; }
    std::shared_ptr<const std::string> bytes;
};

std::string MakeSheet()
{
    std::string text = "Category";
    for (int column = 0; column < kColumns; ++column) text += fmt::format(",Column {}", column);
    for (int row = 0; row < kRows; ++row) {
        text += fmt::format("\ntab{}", row / 1000);
        for (int column = 0; column < kColumns; ++column) text += fmt::format(",{}", column % 4 ? row * column % 1000 : row);
    }
    return PackSheet(text, "Big");
}

std::size_t Used() { return mallinfo2().uordblks + mallinfo2().hblkhd; }

struct Row
{
    int id = 0, level = 0;
    float factor = 0;
    std::string name;
};

} // namespace

int main()
{
    auto source = std::make_shared<OneSheet>();
    source->bytes = std::make_shared<const std::string>(MakeSheet());
    SetSheetSource(source);

    const auto [plain, opened] =
        Fastest([&] { Use(proto::Read<proto::DataSpreadsheet>(*source->bytes)); }, [] { Use(Spreadsheet("Big")); });
    Show("reading a sheet's record", plain * 1e3, "ms");
    Show("opening the sheet", opened * 1e3, "ms");
    Show("opening against reading", opened / plain, "times as long", AtMost(1.3));

    const std::size_t before = Used();
    const Spreadsheet sheet("Big");
    constexpr double kMega = 1 << 20;
    Show("its bytes", static_cast<double>(source->bytes->size()) / kMega, "MB");
    Show("memory of the open sheet beside them", static_cast<double>(Used() - before) / kMega, "MB");

    SheetTable<Row> table{"Big", [](Columns<Row>& column) {
                              column("Column 0", &Row::id).Key();
                              column("Column 1", &Row::level);
                              column("Column 2", &Row::factor);
                              column("Column 3", &Row::name);
                          }};
    const auto [loaded, found] = Fastest([&] { table.Load(); }, [&] { Use(table.Find(12345)); });
    Show("a table of four of its columns", loaded * 1e3, "ms");
    Show("finding one of its rows", found * 1e9, "ns");
    return Verdict();
}
