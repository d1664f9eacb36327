#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

namespace kelmor
{

// A temporary folder for a test. The destructor deletes it with its contents.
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
