#pragma once

#include <functional>
#include <string>
#include <string_view>

#include <gtest/gtest.h>

/// Returns a text or a file's bytes with one to three damages: cut anywhere, bytes changed, a token repeated
/// or removed, or a zero byte inserted. The same seed gives the same result on every machine.
std::string damaged(std::string_view input, unsigned seed);

/// True if a reader accepts the undamaged input, and ends with a result or a quor::Exception for each seed
/// below `seeds`. A failure names the seed. So does a crash, and a reader that needs ten seconds of processor
/// time for one input. Both end the test program.
///
///     EXPECT_TRUE(survivesDamage(sample, [](const std::string& text) { readDbc(text); }));
testing::AssertionResult survivesDamage(std::string_view input,
                                        const std::function<void(const std::string& input)>& read,
                                        unsigned seeds = 500);
