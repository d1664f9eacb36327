#include "core/TipMgr.h"

#include "config/SheetTable.h"
#include "engine/Preferences.h"
#include "engine/Random.h"
#include "engine/Text.h"

#include <algorithm>

namespace kelmor
{
namespace
{
constexpr int kHeaviest = 100, kTries = 10;

struct TipInfo
{
    std::string text, category;
    int weight = 1;
};

SheetTable<TipInfo> s_tips{"Tip", [](Columns<TipInfo>& column) {
                               column("LocTagText", &TipInfo::text).Needed();
                               column("Category", &TipInfo::category);
                               column("Random Weight", &TipInfo::weight);
                           }};

SheetTable<TipMgr::ImageInfo> s_images{"LoadingImage", [](Columns<TipMgr::ImageInfo>& column) {
                                           using Image = TipMgr::ImageInfo;
                                           column("Image", &Image::image).Needed();
                                           column("Color", &Image::backgroundColor);
                                           column("Frame Color", &Image::frameColor);
                                           column("Ghost Bar Color", &Image::ghostBarColor);
                                           column("Progress Foreground Color", &Image::progressForegroundColor);
                                           column("Progress Background Color", &Image::progressBackgroundColor);
                                           column("Progress Thumb Color", &Image::progressThumbColor);
                                           column("Category", &Image::category);
                                           column("Random Weight", &Image::weight);
                                       }};

// Stores the last few texts under one key of the preferences, the newest at the end.
class StringRecorder
{
public:
    StringRecorder(const char* prefKey, std::size_t recordMax) : m_prefKey(prefKey), m_recordMax(recordMax) {}
    std::vector<std::string> GetRecords() const { return Split(Preferences::GetText(m_prefKey), ','); }
    void Add(std::vector<std::string> records, const std::string& text) const
    {
        records.push_back(text);
        std::erase(records, "");
        if (records.size() > m_recordMax)
            records.erase(records.begin(), records.end() - static_cast<std::ptrdiff_t>(m_recordMax));
        Preferences::SetText(m_prefKey, Join(records, ","));
    }

private:
    const char* m_prefKey;
    std::size_t m_recordMax;
};

template <class Row>
int Weight(const Row& row)
{
    return std::clamp(row.weight, 0, kHeaviest);
}

// Null if too many draws gave a recent row.
template <class Row>
const Row* Choose(const SheetTable<Row>& table, std::string_view category, std::string Row::* name,
                  const StringRecorder& recorder)
{
    std::vector<const Row*> pool;
    int total = 0;
    for (const Row& row : table)
        if (Weight(row) > 0 && (category.empty() || row.category == category)) {
            pool.push_back(&row);
            total += Weight(row);
        }
    if (pool.empty()) return nullptr;
    const std::vector<std::string> records = recorder.GetRecords();
    const auto recent = std::min(records.size(), static_cast<std::size_t>(total) - 1);
    for (int attempt = 0; attempt < kTries; ++attempt) {
        int lot = Random::Whole(0, total);
        const Row* chosen = *std::ranges::find_if(pool, [&](const Row* row) { return (lot -= Weight(*row)) < 0; });
        if (std::find(records.end() - static_cast<std::ptrdiff_t>(recent), records.end(), chosen->*name) != records.end())
            continue;
        recorder.Add(records, chosen->*name);
        return chosen;
    }
    return nullptr;
}
} // namespace

void TipMgr::Init()
{
    s_tips.Load();
    s_images.Load();
}

bool TipMgr::IsInit() { return !s_tips.Rows().empty(); }

std::string TipMgr::GetRandomTip(std::string_view category)
{
    const TipInfo* tip = Choose(s_tips, category, &TipInfo::text, {"RecentTips", 5});
    return tip ? tip->text : "";
}

const TipMgr::ImageInfo* TipMgr::GetRandomImage(std::string_view category)
{
    return Choose(s_images, category, &ImageInfo::image, {"RecentImages", 3});
}

const TipMgr::ImageInfo* TipMgr::GetImage(int index)
{
    for (const ImageInfo& image : s_images)
        if ((index -= Weight(image)) < 0) return index + Weight(image) < 0 ? nullptr : &image;
    return nullptr;
}

} // namespace kelmor
