/*
 * Parses a version range into a tree of nodes and tests versions against it. The parser pulls
 * tokens from the lexer base, one ahead of the current one, and builds operator nodes over
 * comparisons, which hold a list of version parts. Matching walks the tree, and each comparison
 * consumes its own copy of the version view from the left, part by part. The first error stops the
 * parser, after which no symbol is accepted and null travels up to the root. An expression without
 * a root matches nothing.
 */
#include "framework/serial/parsers/version_range.h"

#include <algorithm>
#include <compare>
#include <cstdint>
#include <optional>
#include <vector>

#include "framework/base/characters.h"
#include "framework/base/text_range.h"
#include "framework/serial/parsers/token_lexer.h"

namespace quor {

namespace {

// The order matters: symbolNames is indexed by it, isComparison tests the range from LessOrEqual
// to Greater, and End must stay 0 for the lexer base.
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
    AnyRest,
    Expression, // these two occur only in messages
    VersionMatcher
};

constexpr std::string_view symbolNames[] = {
    "Undefined", "IntLiteral", "Text", "LeftParen", "RightParen", "And",  "Or",         "Not",           "Le",
    "Ge",        "Eq",         "Lt",   "Gt",        "Optional",   "Wild", "Expression", "VersionMatcher"};
static_assert(std::size(symbolNames) == size_t(Symbol::VersionMatcher) + 1);

struct VersionPart {
    Symbol symbol;
    std::string text;
    uint64_t number;
};

struct Operator {
    std::string_view text;
    Symbol symbol;
};
// The longer operators come first, since they begin like shorter ones.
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

// The first character is taken unseen, since read has already ruled out a digit, quote or operator
// there. "beta2" gives 4, so that the 2 becomes a number of its own.
size_t plainTextLength(std::string_view text) {
    size_t length = 1;
    while (length < text.size() && !isDigit(text[length]) && !isQuote(text[length]) &&
           !operatorAt(text.substr(length)))
        ++length;
    return length;
}

bool isComparison(Symbol symbol) {
    return symbol >= Symbol::LessOrEqual && symbol <= Symbol::Greater;
}

bool isStrict(Symbol comparison) {
    return comparison == Symbol::Less || comparison == Symbol::Greater;
}

// The order must not be equal, since anything that isn't less counts as greater here. Equal fails
// both ways.
bool holdsFor(Symbol comparison, std::strong_ordering order) {
    if (order < 0) return comparison == Symbol::Less || comparison == Symbol::LessOrEqual;
    return comparison == Symbol::Greater || comparison == Symbol::GreaterOrEqual;
}

// Removes the number at the beginning of a version, and returns the number.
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

// Compares from left to right, and the first number that differs decides: for "<1.10", the version
// 1.9 passes 1 and ".", and then 9 < 10 holds. Text has no order, so a different text fails every
// comparison.
bool matchesParts(const std::vector<VersionPart>& parts, std::string_view version, Symbol comparison) {
    for (const VersionPart& part : parts) {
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
            default: // AnyRest, which is always the last part
                // All versions that reach this point count as equal to the pattern: 1.5 matches
                // "1.*" and "<=1.*", but not "<1.*".
                return !isStrict(comparison);
        }
    }
    // A version that goes on after the last part is greater: 1.2.1 comes after 1.2.
    return version.empty() ? !isStrict(comparison) : holdsFor(comparison, std::strong_ordering::greater);
}

} // namespace

// An operator with its operands, or a comparison with the parts of a version.
struct VersionRangeExpr::Node {
    using Pointer = std::shared_ptr<const Node>;

    Symbol symbol;
    // Set for And, Or and Not, while right is set only for And and Or. The parser builds no
    // operator node with a missing operand, so matches needs no check.
    Pointer left;
    Pointer right;
    std::vector<VersionPart> parts;

    bool matches(std::string_view version) const {
        switch (symbol) {
            case Symbol::And:
                return left->matches(version) && right->matches(version);
            case Symbol::Or:
                return left->matches(version) || right->matches(version);
            case Symbol::Not:
                // This isn't the same as the opposite comparison: "beta" has no number, so ">=1"
                // and "<1" both fail, while "!(>=1)" matches.
                return !left->matches(version);
            default:
                return matchesParts(parts, version, symbol);
        }
    }
};

namespace {

using Node = VersionRangeExpr::Node;

// Parses the text of a version range. The functions return null if the text isn't valid.
class VersionRangeParser final : private parsers::TokenLexer<Symbol> {
  public:
    VersionRangeParser(parsers::SourceStack& source, parsers::Reporter& reporter)
        : TokenLexer(source, &reporter) {
        // This calls the virtual read, which is why the base can't do it in its own constructor.
        start();
    }

    Node::Pointer parse() {
        if (now.symbol == Symbol::End) return nullptr;
        Node::Pointer root = parseExpression();
        // Something is left over here, such as the parenthesis in "1)". If parsing has failed
        // already, stop keeps this from being reported a second time.
        return now.symbol == Symbol::End ? root : missing(Symbol::Expression);
    }

  private:
    // A more deeply nested expression could overflow the stack.
    static constexpr int maximumDepth = 500;

    std::string_view nameOf(Symbol symbol) const override { return symbolNames[size_t(symbol)]; }

    parsers::Token<Symbol> read() override {
        source.skip(source.rest().size() - trimmedLeft(source.rest()).size());
        const std::string_view rest = source.rest();
        if (rest.empty()) return token(Symbol::End, 0);
        if (isQuote(rest.front())) return readQuoted();
        if (isDigit(rest.front())) return token(Symbol::Number, countDigits(rest));
        if (const Operator* const found = operatorAt(rest)) return token(found->symbol, found->text.size());
        return token(Symbol::Text, plainTextLength(rest));
    }

    parsers::Token<Symbol> token(Symbol symbol, size_t length) {
        const parsers::SourceView view = source.rest().substr(0, length);
        source.skip(view.size());
        return {symbol, view, std::string(view)};
    }

    // Reads a text in quotes, in which \" is a quote and \\ a backslash.
    parsers::Token<Symbol> readQuoted() {
        const std::string_view rest = source.rest();
        std::string text;
        size_t end = 1;
        for (; end < rest.size() && rest[end] != rest.front(); ++end) {
            if (rest[end] != '\\') {
                text += rest[end];
            } else if (++end < rest.size() && (isQuote(rest[end]) || rest[end] == '\\')) {
                text += rest[end];
            }
        }
        // The source keeps the quotes, for messages, while the text is without them. If the
        // closing quote is missing, substr in token cuts the length to what is left. Digits in
        // quotes stay text and are compared literally.
        return {Symbol::Text, token(Symbol::Text, end + 1).source, std::move(text)};
    }

    Node::Pointer missing(Symbol symbol) {
        reportExpected(symbol);
        return nullptr;
    }

    // "&" and "|" have the same precedence, and group to the right. A missing operator means "&".
    Node::Pointer parseExpression() {
        // Each operand of a flat chain is one more level of recursion as well, because the right
        // side is parsed by this same function.
        if (++depth > maximumDepth) return missing(Symbol::Expression);
        Node::Pointer left = parseOperand();
        if (!left || now.symbol == Symbol::End || now.symbol == Symbol::RightParen) return left;
        // With ">=1.2 <2" the current symbol is Less, so And is assumed, and accept takes nothing.
        // "1 | 2 & 3" becomes 1 | (2 & 3).
        const Symbol symbol = now.symbol == Symbol::Or ? Symbol::Or : Symbol::And;
        accept(symbol);
        Node::Pointer right = parseExpression();
        if (!right) return nullptr;
        return std::make_shared<Node>(Node{symbol, std::move(left), std::move(right), {}});
    }

    Node::Pointer parseOperand() {
        if (accept(Symbol::Not)) {
            // A row of "!" recurses without parseExpression, so it has to be counted here.
            if (++depth > maximumDepth) return missing(Symbol::Expression);
            Node::Pointer operand = parseOperand();
            return operand ? std::make_shared<Node>(Node{Symbol::Not, std::move(operand), {}, {}}) : nullptr;
        }
        if (accept(Symbol::LeftParen)) {
            Node::Pointer inner = parseExpression();
            return expect(Symbol::RightParen) ? inner : nullptr;
        }
        if (!isComparison(now.symbol)) return parseParts(Symbol::Equal, Symbol::Expression);
        take();
        return parseParts(taken.symbol, Symbol::VersionMatcher);
    }

    Node::Pointer parseParts(Symbol comparison, Symbol expected) {
        std::vector<VersionPart> parts;
        while (accept(Symbol::Number) || accept(Symbol::Text) || accept(Symbol::AnyPart))
            parts.push_back({taken.symbol, taken.text, toUInt64(taken.text, 10).value_or(0)});
        if (parts.empty()) return missing(expected);
        // This is taken only after another part, so a lone "*" isn't valid. It also ends the list,
        // on which matchesParts relies.
        if (accept(Symbol::AnyRest)) parts.push_back({Symbol::AnyRest, {}, 0});
        return std::make_shared<Node>(Node{comparison, {}, {}, std::move(parts)});
    }

    int depth = 0;
};

} // namespace

VersionRangeExpr::VersionRangeExpr(std::string_view text, parsers::Reporter* reporter) : source(text) {
    parsers::SourceStack input(text);
    // Receives the messages if the caller gave no reporter. A lexer without any would throw at the
    // first error, but here an invalid text only leaves root null.
    parsers::ListReporter unheard;
    root = VersionRangeParser(input, reporter ? *reporter : unheard).parse();
}

VersionRangeExpr VersionRangeExpr::combine(const VersionRangeExpr& left, const VersionRangeExpr& right) {
    if (left.source.empty()) return right;
    if (right.source.empty() || left.source == right.source) return left;
    // The parentheses keep each side whole: "1 | 2" and "<3" without them would be read as 1 | (2
    // & <3).
    return VersionRangeExpr("(" + left.source + ") & (" + right.source + ")");
}

bool VersionRangeExpr::matches(std::string_view version) const {
    return root && root->matches(trimmed(version));
}

} // namespace quor
