#pragma once

#include "config/SheetColumns.h"

#include <string>

namespace kelmor
{

// The sheet "AllianceLogoInfo": pictures that an alliance can choose.
struct AllianceLogoInfo
{
    std::string icon, tag, country;
    int GDPRank = 0;
    int FifaWorldCup = 0; // its place if sorted by this column; 0: at the end
    int index = 0;
};
inline void DescribeLogo(Columns<AllianceLogoInfo>& column)
{
    column("LogoIndex", &AllianceLogoInfo::index).Key();
    column("LogoIcon", &AllianceLogoInfo::icon);
    column("LogoTag", &AllianceLogoInfo::tag);
    column("Country", &AllianceLogoInfo::country);
    column("GDP Rank", &AllianceLogoInfo::GDPRank);
    column("Fifa World Cup", &AllianceLogoInfo::FifaWorldCup);
}

// The sheet "CountryInfo": countries that an alliance can choose.
struct CountryInfo
{
    std::string country;
};
inline void DescribeCountry(Columns<CountryInfo>& column) { column("Country", &CountryInfo::country).Key(); }

} // namespace kelmor
