#include "framework/serial/parsers/version_range.h"

#include <algorithm>
#include <compare>
#include <cstdint>
#include <optional>
#include <vector>

#include "framework/base/characters.h"
#include "framework/base/text_range.h"
#include "framework/serial/parsers/reporter.h"

namespace quor {

namespace {

enum class Symbol {
    End,
    Number,
    Text,
    LeftParen,
    RightParen,
    And,
    Or,
    Not,
    LessOrEqual,
    GreaterOrEqual,
    Equal,
    Less,
    Greater,
    AnyPart,
    AnyRest
};

struct Token {
    Symbol symbol = Symbol::End;
    std::string text;
    uint64_t number = 0;
};

struct Operator {
    std::string_view text;
    Symbol symbol;
};
// Longer ones first, since they begin like shorter ones.
constexpr Operator operators[] = {
    {"<=", Symbol::LessOrEqual}, {">=", Symbol::GreaterOrEqual},
    {"(", Symbol::LeftParen},    {")", Symbol::RightParen},
    {"&", Symbol::And},          {"|", Symbol::Or},
    {"=", Symbol::Equal},        {"!", Symbol::Not},
    {"<", Symbol::Less},         {">", Symbol::Greater},
    {"?", Symbol::AnyPart},      {"*", Symbol::AnyRest},
};

const Operator* operatorAt(std::string_view text) {
    const auto found =
        std::ranges::find_if(operators, [text](const Operator& each) { return text.starts_with(each.text); });
    return found == std::end(operators) ? nullptr : found;
}

bool isQuote(char character) {
    return character == '"' || character == '\'';
}

size_t countDigits(std::string_view text) {
    return std::ranges::find_if_not(text, isDigit) - text.begin();
}

std::string_view take(std::string_view& text, size_t length) {
    const std::string_view taken = text.substr(0, length);
    text.remove_prefix(taken.size());
    return taken;
}

// A backslash lets quotes and backslashes stand for themselves, and drops any other character.
Token takeQuoted(std::string_view& text) {
    const char quote = take(text, 1).front();
    Token token{Symbol::Text, {}, 0};
    while (!text.empty()) {
        const char character = take(text, 1).front();
        if (character == quote) break;
        if (character != '\\') {
            token.text += character;
        } else if (const std::string_view escaped = take(text, 1); !escaped.empty()) {
            if (isQuote(escaped.front()) || escaped.front() == '\\') token.text += escaped;
        }
    }
    return token;
}

Token takeToken(std::string_view& text) {
    text = trimmedLeft(text);
    if (text.empty()) return {};
    if (isQuote(text.front())) return takeQuoted(text);
    if (isDigit(text.front())) {
        const std::string_view digits = take(text, countDigits(text));
        return {Symbol::Number, std::string(digits), toUInt64(digits, 10).value_or(0)};
    }
    if (const Operator* const found = operatorAt(text)) {
        text.remove_prefix(found->text.size());
        return {found->symbol, {}, 0};
    }
    size_t length = 1;
    while (length < text.size() && !isDigit(text[length]) && !isQuote(text[length]) &&
           !operatorAt(text.substr(length)))
        ++length;
    return {Symbol::Text, std::string(take(text, length)), 0};
}

bool isComparison(Symbol symbol) {
    return symbol >= Symbol::LessOrEqual && symbol <= Symbol::Greater;
}

bool isStrict(Symbol comparison) {
    return comparison == Symbol::Less || comparison == Symbol::Greater;
}

bool holdsFor(Symbol comparison, std::strong_ordering order) {
    if (order < 0) return comparison == Symbol::Less || comparison == Symbol::LessOrEqual;
    return comparison == Symbol::Greater || comparison == Symbol::GreaterOrEqual;
}

// The number that a version begins with; "0x" begins a hexadecimal one.
std::optional<uint64_t> takeNumber(std::string_view& version) {
    if (version.empty() || !isDigit(version.front())) return {};
    const std::optional<uint64_t> number = toUInt64(version);
    const bool isHexadecimal = version.starts_with("0x") || version.starts_with("0X");
    if (!isHexadecimal) {
        version.remove_prefix(countDigits(version));
        return number;
    }
    const size_t end = version.find_first_not_of("0123456789abcdefABCDEF", 2);
    version.remove_prefix(std::min(end, version.size()));
    return number;
}

void skipPart(std::string_view& version) {
    const size_t digits = countDigits(version);
    version.remove_prefix(digits > 0 ? digits : std::ranges::find_if(version, isDigit) - version.begin());
}

bool matchesParts(const std::vector<Token>& parts, std::string_view version, Symbol comparison) {
    for (const Token& part : parts) {
        switch (part.symbol) {
            case Symbol::Number: {
                const std::optional<uint64_t> number = takeNumber(version);
                if (!number) return false;
                if (*number != part.number) return holdsFor(comparison, *number <=> part.number);
                break;
            }
            case Symbol::Text:
                if (!version.starts_with(part.text)) return false;
                version.remove_prefix(part.text.size());
                break;
            case Symbol::AnyPart:
                if (version.empty()) return false;
                skipPart(version);
                break;
            default: // AnyRest, which stands last
                return !isStrict(comparison);
        }
    }
    // What goes on after the last part is greater: 1.2.1 comes after 1.2.
    return version.empty() ? !isStrict(comparison) : holdsFor(comparison, std::strong_ordering::greater);
}

} // namespace

// An operator with its operands, or a comparison with the parts of a version.
struct VersionRangeExpr::Node {
    using Pointer = std::shared_ptr<const Node>;

    Symbol symbol;
    Pointer left;
    Pointer right;
    std::vector<Token> parts;

    bool matches(std::string_view version) const {
        switch (symbol) {
            case Symbol::And:
                return left->matches(version) && right->matches(version);
            case Symbol::Or:
                return left->matches(version) || right->matches(version);
            case Symbol::Not:
                return !left->matches(version);
            default:
                return matchesParts(parts, version, symbol);
        }
    }
};

namespace {

using Node = VersionRangeExpr::Node;

// Every function answers null where the text breaks the grammar.
class Parser {
  public:
    explicit Parser(std::string_view text) : rest(text) { advance(); }

    Node::Pointer parse() {
        Node::Pointer root = parseExpression();
        return next.symbol == Symbol::End ? root : missing("Expression");
    }

    /// What the first error is about; empty when there is none.
    const std::string& expected() const { return firstMissing; }

  private:
    // Expressions come from files too, and matching recurses as deep as they are.
    static constexpr int maximumDepth = 500;

    Token advance() { return std::exchange(next, takeToken(rest)); }

    Node::Pointer missing(const char* symbol) {
        if (firstMissing.empty()) firstMissing = symbol;
        return nullptr;
    }

    // "&" and "|" bind alike and group to the right; without either, both sides have to match.
    Node::Pointer parseExpression() {
        if (++depth > maximumDepth) return missing("Expression");
        Node::Pointer left = parseOperand();
        if (!left || next.symbol == Symbol::End || next.symbol == Symbol::RightParen) return left;
        const bool isNamed = next.symbol == Symbol::And || next.symbol == Symbol::Or;
        const Symbol symbol = isNamed ? advance().symbol : Symbol::And;
        Node::Pointer right = parseExpression();
        if (!right) return nullptr;
        return std::make_shared<Node>(Node{symbol, std::move(left), std::move(right), {}});
    }

    Node::Pointer parseOperand() {
        if (next.symbol == Symbol::Not) {
            advance();
            if (++depth > maximumDepth) return missing("Expression");
            Node::Pointer operand = parseOperand();
            return operand ? std::make_shared<Node>(Node{Symbol::Not, std::move(operand), {}, {}}) : nullptr;
        }
        if (next.symbol == Symbol::LeftParen) {
            advance();
            Node::Pointer inner = parseExpression();
            return advance().symbol == Symbol::RightParen ? inner : missing("RightParen");
        }
        if (!isComparison(next.symbol)) return parseParts(Symbol::Equal, "Expression");
        const Symbol comparison = advance().symbol;
        return parseParts(comparison, "VersionMatcher");
    }

    Node::Pointer parseParts(Symbol comparison, const char* expected) {
        std::vector<Token> parts;
        while (next.symbol == Symbol::Number || next.symbol == Symbol::Text || next.symbol == Symbol::AnyPart)
            parts.push_back(advance());
        if (parts.empty()) return missing(expected);
        if (next.symbol == Symbol::AnyRest) parts.push_back(advance());
        return std::make_shared<Node>(Node{comparison, {}, {}, std::move(parts)});
    }

    std::string_view rest;
    Token next;
    int depth = 0;
    std::string firstMissing;
};

} // namespace

VersionRangeExpr::VersionRangeExpr(std::string_view text, parsers::Reporter* reporter) : source(text) {
    Parser parser(text);
    root = parser.parse();
    if (!root && reporter && !trimmed(text).empty())
        reporter->report({parsers::Code::UnexpectedSymbol, {}, "Expected " + parser.expected()});
}

VersionRangeExpr VersionRangeExpr::combine(const VersionRangeExpr& left, const VersionRangeExpr& right) {
    if (left.source.empty()) return right;
    if (right.source.empty() || left.source == right.source) return left;
    return VersionRangeExpr("(" + left.source + ") & (" + right.source + ")");
}

bool VersionRangeExpr::matches(std::string_view version) const {
    return root && root->matches(trimmed(version));
}

} // namespace quor
