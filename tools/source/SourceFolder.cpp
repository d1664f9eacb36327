/*
 * Puts the path after KELMOR_SOURCE, a string literal, and a slash.
 */
#include "SourceFolder.h"

namespace kelmor
{

std::string SourceFolder(std::string_view below) { return KELMOR_SOURCE "/" + std::string(below); }

} // namespace kelmor
