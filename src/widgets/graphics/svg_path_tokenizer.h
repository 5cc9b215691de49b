#pragma once

#include <array>
#include <string>
#include <string_view>

namespace agg::svg {

/// What is wrong with an SVG text, in UTF-8.
class exception {
  public:
    explicit exception(std::string_view message) : text(message.substr(0, longestMessage)) {}

    const std::string& msg() const { return text; }

  private:
    static constexpr size_t longestMessage = 4095; // messages quote the text, which may be endless

    std::string text;
};

/// Reads the commands and numbers of SVG path data, and of lists of points. Where the text breaks the rules
/// it throws an agg::svg::exception.
class path_tokenizer {
  public:
    /// Starts with a new text, which has to last as long as it is read.
    void set_path_str(std::string_view data);

    /// Reads a command with its first number, or a further number; false at the end of the text. The number
    /// of a command that has none is 0.
    bool next();
    /// Reads a further number of a command.
    double next(char command);
    /// Reads a flag of an arc. Flags are 0 and 1, and need nothing between them and what follows.
    bool next_flag(char command);
    /// The number read last and those that follow it, all of one command.
    template <size_t count>
    std::array<double, count> numbers(char command) {
        std::array<double, count> all;
        all[0] = number;
        for (size_t i = 1; i < count; ++i) all[i] = next(command);
        return all;
    }

    /// Zero before the first command.
    char last_command() const { return command; }
    double last_number() const { return number; }
    /// Numbers without a command of their own belong to this one from now on.
    void continue_with(char next_command) { command = next_command; }

  private:
    void skip_separators();
    bool read_number();
    void require_more();

    std::string_view rest;
    char command = 0;
    double number = 0;
};

} // namespace agg::svg
