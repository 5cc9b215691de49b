/*
 * Splits path data into commands and numbers without copying it: every read shortens a view of the
 * remaining text. next() remembers the last command, so that a number without a letter repeats it,
 * while next(expected) insists that the command stays the same.
 */
#include "widgets/graphics/svg_path_tokenizer.h"

#include <charconv>

namespace agg::svg {

namespace {

constexpr std::string_view separators = " ,\t\n\r";
constexpr std::string_view commands = "MmZzLlHhVvCcSsQqTtAaFfPp";

bool is_one_of(char character, std::string_view characters) {
    return characters.find(character) != std::string_view::npos;
}

[[noreturn]] void refuse_parameters(char command) {
    throw exception(std::string("parse_path: Command ") + command + ": bad or missing parameters");
}

} // namespace

void path_tokenizer::set_path_str(std::string_view data) {
    rest = data;
    command = 0;
    number = 0;
}

bool path_tokenizer::next() {
    skip_separators();
    if (rest.empty()) return false;
    if (is_one_of(rest.front(), commands)) {
        command = rest.front();
        rest.remove_prefix(1);
        skip_separators();
        // Commands such as Z have no number.
        if (!read_number()) number = 0;
    } else if (!read_number()) {
        throw exception(std::string("path_tokenizer::next : Invalid Character ") + rest.front());
    }
    return true;
}

double path_tokenizer::next(char expected) {
    require_more();
    next();
    // A new letter has replaced the command: in "L 5 H 3", the line lacks its y.
    if (command != expected) refuse_parameters(expected);
    return number;
}

bool path_tokenizer::next_flag(char expected) {
    require_more();
    const std::string_view start = rest;
    const double value = next(expected);
    const bool isFlag = is_one_of(start.front(), "01");
    // "1" and "1.0" are complete flags. For "110", only the first digit is the flag, and "10"
    // remains for the next read.
    const bool isWhole = start.size() - rest.size() == 1 || (start[1] == '.' && (value == 0 || value == 1));
    if (!isFlag || isWhole) return value != 0;
    rest = start.substr(1);
    return start.front() == '1';
}

void path_tokenizer::require_more() {
    skip_separators();
    if (rest.empty()) throw exception("parse_path: Unexpected end of path");
}

void path_tokenizer::skip_separators() {
    rest.remove_prefix(std::min(rest.find_first_not_of(separators), rest.size()));
}

bool path_tokenizer::read_number() {
    const bool has_plus = rest.starts_with('+');
    // std::from_chars doesn't accept a plus sign, so it is skipped. A second sign after it is
    // refused below.
    const char* const first = rest.data() + has_plus;
    const char* const last = rest.data() + rest.size();
    if (first == last || !is_one_of(*first, has_plus ? ".0123456789" : "-.0123456789")) return false;
    double value = 0; // also the result for numbers that are too small or too large
    const auto result = std::from_chars(first, last, value);
    if (result.ptr == first) return false;
    number = value;
    rest.remove_prefix(result.ptr - rest.data());
    return true;
}

} // namespace agg::svg
