#pragma once

#include <functional>
#include <string>
#include <string_view>

#include <gtest/gtest.h>

/// A text or a file's bytes with one to three damages: cut anywhere, bytes changed, a token doubled or
/// dropped, a zero byte put in. A seed does the same on every machine.
std::string damaged(std::string_view input, unsigned seed);

/// Whether a reader takes the sound input, and ends with a result or a quor::Exception for each seed below
/// `seeds`. A failure names the seed. So does a crash, and a reader that has used ten seconds of the
/// processor for one input, which ends the test program.
///
///     EXPECT_TRUE(survivesDamage(sample, [](const std::string& text) { readDbc(text); }));
testing::AssertionResult survivesDamage(std::string_view input,
                                        const std::function<void(const std::string& input)>& read,
                                        unsigned seeds = 500);
