#include <array>
#include <cstdio>
#include <filesystem>
#include <string>

#include <gtest/gtest.h>

#include "framework/base/product.h"

namespace {

struct Answer {
    std::string text;
    int status;
};

/// What a shell command prints, errors included, and how it ends. "$varneth" is the program.
Answer run(const std::string& command) {
    const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("varneth");
    auto* pipe = popen(("exec 2>&1; varneth='" + program.string() + "'; " + command).c_str(), "r");
    std::string text;
    for (std::array<char, 4096> part{}; const auto size = std::fread(part.data(), 1, part.size(), pipe);) {
        text.append(part.data(), size);
    }
    return {text, pclose(pipe)};
}

} // namespace

TEST(Start, OpensAWindowThatClosesCleanly) {
    const auto answer = run(R"("$varneth" &
        while kill -0 $! && ! wmctrl -c 'QUOR Varneth' 2> /dev/null; do sleep 0.05; done
        wait $!)");
    EXPECT_EQ(answer.status, 0) << answer.text;
    EXPECT_EQ(answer.text, "");
}

TEST(Start, AnswersWithoutADisplay) {
    EXPECT_EQ(run(R"(DISPLAY= "$varneth" --version)").text, std::string(quor::product::fullTitle) + "\n");
    const auto help = run(R"(DISPLAY= "$varneth" --help)");
    EXPECT_EQ(help.status, 0);
    EXPECT_NE(help.text.find("--version"), std::string::npos) << help.text;
    const auto window = run(R"(DISPLAY= "$varneth")");
    EXPECT_NE(window.status, 0);
    EXPECT_NE(window.text.find("no display"), std::string::npos) << window.text;
}
