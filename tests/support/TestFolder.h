#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

namespace kelmor
{

// A folder of its own for a test; it goes with everything in it.
struct TestFolder
{
    TestFolder() { mkdtemp(path.data()); }
    TestFolder(const TestFolder&) = delete;
    ~TestFolder()
    {
        std::error_code none;
        std::filesystem::remove_all(path, none);
    }
    std::string path = std::filesystem::temp_directory_path() / "kelmor-test-XXXXXX";
};

} // namespace kelmor
