#pragma once

#include <array>
#include <string>
#include <string_view>

namespace agg::svg {

/// An error in an SVG text. The message is in UTF-8.
class exception {
  public:
    explicit exception(std::string_view message) : text(message.substr(0, longestMessage)) {}

    const std::string& msg() const { return text; }

  private:
    static constexpr size_t longestMessage = 4095; // messages quote the text, which may be very long

    std::string text;
};

/// Reads the commands and numbers of SVG path data, and of lists of points. Throws an agg::svg::exception for
/// an invalid text.
class path_tokenizer {
  public:
    /// Starts to read a text, which must stay in memory meanwhile.
    void set_path_str(std::string_view data);

    /// Reads a command with its first number, or another number of the last command. Returns false at the end
    /// of the text. If a command has no numbers, the number is 0.
    bool next();
    /// Reads another number of a command.
    double next(char command);
    /// Reads a flag of an arc: 0 or 1. The next value may follow without a separator.
    bool next_flag(char command);
    /// Returns `count` numbers of one command: the last one that was read, and the next ones.
    template <size_t count>
    std::array<double, count> numbers(char command) {
        std::array<double, count> all;
        all[0] = number;
        for (size_t i = 1; i < count; ++i) all[i] = next(command);
        return all;
    }

    /// Returns 0 before the first command.
    char last_command() const { return command; }
    double last_number() const { return number; }
    /// Sets the command for the next numbers.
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
