// For what needs no window: files, transfers, sounds and what the game builds on them. Each test has a folder
// of its own to write to, which also hides the packaged files.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace test {

class ServiceTest : public testing::Test {
protected:
    void SetUp() override;
    void TearDown() override;

    // Runs what other threads have posted until the condition holds; false when it still does not after a minute.
    static bool waitUntil(const std::function<bool()>& condition);
    void save(const std::string& name, const std::string& bytes) const;
    std::string saved(const std::string& name) const;
    static std::vector<std::string> filesIn(const std::string& path);
    bool logged(const std::string& text) const;

    std::string folder; // ends in "/"
    std::vector<std::string> log;
};

} // namespace test
