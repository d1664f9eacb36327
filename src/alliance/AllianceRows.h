#pragma once

#include "config/SheetColumns.h"

#include <string>

namespace kelmor
{

// A picture that an alliance can choose; the sheet "AllianceLogoInfo".
struct AllianceLogoInfo
{
    std::string icon, tag, country;
    int GDPRank = 0;
    int FifaWorldCup = 0; // its place in the other order; 0: behind all that have one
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

// A land that it can belong to; the sheet "CountryInfo".
struct CountryInfo
{
    std::string country;
};
inline void DescribeCountry(Columns<CountryInfo>& column) { column("Country", &CountryInfo::country).Key(); }

} // namespace kelmor
