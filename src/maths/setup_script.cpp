/*
 * Reads scripts into formulas, warns of valid scripts with doubtful content, and replaces inputs
 * or channel names in a script's text. `parseMathScript` reports what it reads to a builder:
 * `AstBuilder` fills the formula, while `ChainSeeker` only follows the operands on a stack. The
 * rewriting functions copy the text around the replaced names unchanged, so blanks and comments
 * survive.
 */
#include "maths/setup_script.h"

#include <algorithm>
#include <cmath>

#include "framework/base/characters.h"
#include "framework/base/shortest_text.h"
#include "framework/base/translate.h"
#include "maths/ast_builder.h"
#include "maths/script_colours.h"

namespace qtr {

namespace {

bool dividesByZero(const AstNode& node) {
    // Only a divisor that is itself the number 0 counts; nothing is computed here. `isNumber` must
    // be tested before `number` is used.
    return (node.kind == MathOp::Divide && node.arguments[1].isNumber() && node.arguments[1].number == 0) ||
           std::ranges::any_of(node.arguments, dividesByZero);
}

/// Looks for comparisons such as "2 < $1 < 5", which compares 0 or 1 with 5, and is always true.
class ChainSeeker final : public IMathProgramBuilder {
  public:
    bool hasFound = false;

    void emitOperator(MathOp op) override {
        using enum MathOp;
        const auto count = size_t(std::max(operandCount(op), 0));
        // Operands arrive before their operator. If too few are on the stack, it is left as it is,
        // as the subtractions below would wrap.
        if (count == 0 || operands.size() < count) return;
        // With one operand, both are the same element, so the test for differing truths can't
        // succeed.
        const Operand right = operands.back(), left = operands[operands.size() - count];
        const bool isEquality = op == Equal || op == NotEqual;
        const int order = int(op == Greater || op == GreaterEqual) - int(op == Less || op == LessEqual);
        const bool compares = isEquality || order != 0;
        if (compares && left.isTruth != right.isTruth) {
            const std::optional<double> number = (left.isTruth ? right : left).number;
            // In "2 < $1 < 5", the first "<" leaves a truth with order -1, and the second has the
            // same order. The number alone wouldn't reveal "0 < $1 < 1", as 1 is a possible truth.
            // "($1 > 2) == 1" is accepted, and so is equality with an unknown value, but "($1 > 2)
            // == 5" is found.
            const bool isRange = order != 0 && left.order == order; // "0 < $1 < 1"
            hasFound |= isRange || (number ? *number < 0 || *number > 1 : !isEquality);
        }
        // The result replaces the operands. It has no number, so computed values count as unknown.
        operands.resize(operands.size() - count);
        operands.push_back(
            {.isTruth = compares || op == LogicalNot || op == LogicalAnd || op == LogicalOr, .order = order});
    }
    // Rounding large integers does no harm, as numbers are only compared with 0 and 1.
    void emitInteger(std::int64_t value) override { emitReal(double(value)); }
    void emitUnsigned(std::uint64_t value) override { emitReal(double(value)); }
    void emitReal(double value) override { operands.push_back({.number = value}); }
    void emitChannel(const quor::String&, ScriptRange) override { operands.emplace_back(); }
    // A unit adds no operand, so the stack stays as it is.
    void emitUnits(const quor::String&, ScriptRange) override {}
    void emitVariable(const quor::String&, ScriptRange) override { operands.emplace_back(); }
    void emitInputVariable(std::uint64_t, ScriptRange) override { operands.emplace_back(); }
    void emitCall(const quor::String&, int argumentCount, ScriptRange) override {
        // `min` keeps the size from wrapping if there are fewer operands than arguments.
        operands.resize(operands.size() - std::min(operands.size(), size_t(argumentCount)));
        operands.emplace_back();
    }
    void emitConstant(const quor::String&, ScriptRange) override { operands.emplace_back(); }

  private:
    struct Operand {
        bool isTruth = false;
        int order = 0; ///< 1 for ">" and ">=", -1 for "<" and "<=", 0 for all other operators
        std::optional<double> number = {};
    };
    std::vector<Operand> operands;
};

} // namespace

quor::String quoteChannelName(const quor::String& name) {
    std::string quoted = "'";
    for (const char character : name.toUtf8()) {
        // `splitIntoPieces` skips the character after a backslash, so an escaped apostrophe
        // doesn't end the name: it's becomes 'it\'s'. Testing bytes is enough, as longer UTF-8
        // characters contain no ASCII bytes.
        if (character == '\'' || character == '\\') quoted += '\\';
        quoted += character;
    }
    return quoted + "'";
}

std::string scriptOfInput(size_t index, const quor::StringList& channelNames) {
    const bool hasName = index < channelNames.size() && !channelNames[index].empty();
    return hasName ? quoteChannelName(channelNames[index]).toUtf8() : "$" + std::to_string(index + 1);
}

std::string scriptOfNumber(double number) {
    // 1e999 lies beyond the largest double, which is about 1.8e308.
    if (std::isinf(number)) return number < 0 ? "-1e999" : "1e999"; // scripts have no name for infinity
    return quor::shortestText(number, std::chars_format::general);
}

SetupScript parseSetupScript(const quor::String& script, ChannelNames channelNames) {
    SetupScript parsed;
    parsed.formula.allowsChannelNames = channelNames == ChannelNames::Allowed;
    VelmoraMath::AstBuilder builder(parsed.formula);
    parsed.result = parseMathScript(script, builder, &parsed.names);
    // A syntax error can leave expressions that were already built. They are taken out before the
    // formula is finished.
    if (!parsed.result.ok) parsed.formula.take(parsed.formula.expressions().size());
    parsed.formula.finish();
    // A syntax error takes precedence. The formula's own errors are read after `finish`, and the
    // first one becomes the result.
    if (parsed.result.ok && !parsed.formula.errors().empty()) parsed.result = parsed.formula.errors().front();
    return parsed;
}

quor::String warningOfScript(const quor::String& script) {
    const SetupScript parsed = parseSetupScript(script, ChannelNames::Allowed);
    const MathParseResult& result = parsed.result;
    if (!result.ok) return {};
    // Ignored text is reported first and alone; the formula is only examined if the whole script
    // was used.
    if (result.ignored.length == 0) {
        if (std::ranges::any_of(parsed.formula.expressions(), dividesByZero))
            return quor::translate("Divides by 0");
        ChainSeeker chains;
        parseMathScript(script, chains);
        if (chains.hasFound)
            return quor::translate(
                "Compares a yes or no (1 or 0) with a value. For a range, write $1 > 2 && $1 < 5");
        return {};
    }
    const std::string text = script.toUtf8();
    const auto place = size_t(result.ignored.offset);
    // Offsets count bytes, hence the UTF-8 text. The warning shows no more than the rest of the
    // line; without a line break, `substr` stops at the end.
    const quor::String ignored(text.substr(place, text.find_first_of("\r\n", place) - place));
    constexpr size_t mostCharacters = 30;
    const quor::String shown =
        ignored.length() > mostCharacters ? quor::String(ignored.substr(0, mostCharacters)) + "..." : ignored;
    // If "2,5" is ignored from its comma, `place` is 1 and has a digit on either side. The bounds
    // are tested before each neighbour is read.
    const bool isDecimal = text[place] == ',' && place > 0 && quor::isDigit(text[place - 1]) &&
                           place + 1 < text.size() && quor::isDigit(text[place + 1]);
    return quor::translate(isDecimal ? "Not computed: \"%0\". Decimals take a point" : "Not computed: \"%0\"")
        .arg(shown);
}

quor::String nameScriptInputs(const quor::String& script, const quor::StringList& channelNames) {
    MathAst formula;
    VelmoraMath::AstBuilder builder(formula);
    std::vector<MathTokenRecord> names;
    if (!parseMathScript(script, builder, &names).ok) return script;
    const std::string text = script.toUtf8();
    std::string named;
    size_t copied = 0;
    for (const MathTokenRecord& name : names) {
        if (name.kind != MathOp::PushInputVariable) continue;
        if (name.input >= channelNames.size() || channelNames[name.input].empty()) continue;
        // The records must follow the order of the text, or this length would wrap. With one name,
        // "Speed", "$1 + $2" becomes "'Speed' + $2": the skipped input is copied later with the
        // text around it.
        named.append(text, copied, size_t(name.place.offset) - copied);
        named += scriptOfInput(name.input, channelNames);
        copied = size_t(name.place.offset + name.place.length);
    }
    return named.append(text, copied);
}

quor::String renameScriptChannel(const quor::String& script, const quor::String& oldName,
                                 const quor::String& newName) {
    const std::string text = script.toUtf8();
    const std::string quoted = quoteChannelName(oldName).toUtf8();
    if (text.find(quoted) == std::string::npos) return script;
    std::string renamed;
    // Comparing whole pieces leaves the same text in comments alone, and needs no valid script.
    for (const ScriptPiece& piece : splitIntoPieces(text)) {
        const bool isName = piece.style == ScriptStyle::ChannelName && piece.text == quoted;
        renamed += isName ? quoteChannelName(newName).toUtf8() : std::string(piece.text);
    }
    return renamed;
}

} // namespace qtr
