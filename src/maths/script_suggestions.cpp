/*
 * Finds what can be completed at the end of a script, and the call whose arguments are being
 * written there. Both answers come from splitting the whole script into pieces: the last piece
 * decides the suggestions, and the parentheses still open decide the call. Offsets are differences
 * of pointers, so the pieces must be views into the same script. Without a `MathInfo`, the kind
 * and start of the word are still returned.
 */
#include "maths/script_suggestions.h"

#include <algorithm>

#include "framework/base/characters.h"
#include "maths/math_lexer.h"
#include "maths/script_colours.h"

namespace qtr {

namespace {

using quor::String;
using quor::StringList;
using quor::units::UnitID;

using Pieces = std::vector<ScriptPiece>;

StringList sortedWithoutDuplicates(StringList texts) {
    std::ranges::sort(texts);
    // `unique` only removes equal neighbours, so the texts must be sorted first.
    texts.erase(std::unique(texts.begin(), texts.end()), texts.end());
    return texts;
}

StringList channelNames(const MathInfo& info) {
    StringList names;
    for (const MathInfo::Channel& channel : info.channels) names.push_back(channel.name);
    return sortedWithoutDuplicates(std::move(names));
}

StringList identifiers(const MathInfo& info) {
    StringList names;
    for (const MathConstant& constant : info.constants) names.push_back(constant.name);
    if (info.functions)
        for (const MathFunctionPtr& function : info.functions->rows()) names.push_back(function->name);
    return sortedWithoutDuplicates(std::move(names));
}

/// Returns the quantities of all channels with this name. If one of them has no quantity, returns none.
StringList quantitiesOfChannel(const String& name, const MathInfo& info) {
    StringList quantities;
    for (const MathInfo::Channel& channel : info.channels) {
        if (channel.name != name) continue;
        // The empty list lifts the restriction in `unitsOf`. A name that no channel has leads to
        // the same result.
        if (channel.units.quantity.empty()) return {};
        quantities.push_back(channel.units.quantity);
    }
    return quantities;
}

/// Returns the quantities of the value before the last piece. An empty list stands for all quantities.
StringList quantitiesBeforeLast(const Pieces& pieces, const MathInfo& info) {
    // The last piece is the open unit, so the value must stand directly before it. In "'Speed' ["
    // the blank is the piece before, and all units are offered.
    if (pieces.size() < 2) return {};
    const ScriptPiece& value = pieces[pieces.size() - 2];
    if (value.style != ScriptStyle::ChannelName && value.style != ScriptStyle::Units) return {};
    quor::parsers::SourceStack source(value.text);
    const String text = MathLexer(source, nullptr).current().text;
    return value.style == ScriptStyle::ChannelName ? quantitiesOfChannel(text, info)
                                                   : info.units->quantitiesOfUnit(UnitID{text});
}

StringList unitsOf(const StringList& quantities, const MathInfo& info) {
    StringList units;
    for (const auto& quantity : info.units->effective().rows()) {
        if (!quantities.empty() && std::ranges::find(quantities, quantity->id) == quantities.end()) continue;
        for (const quor::units::Unit& unit : quantity->units)
            if (!unit.id.unit.empty()) units.push_back(unit.id.unit);
    }
    return units;
}

ScriptWord wordOf(const ScriptPiece& last) {
    // After a closed name or unit a new word can begin, whereas an open one is still being
    // completed.
    switch (last.style) {
        case ScriptStyle::ChannelName:
            return last.isOpen ? ScriptWord::ChannelName : ScriptWord::Identifier;
        case ScriptStyle::Units:
            return last.isOpen ? ScriptWord::Units : ScriptWord::Identifier;
        case ScriptStyle::Comment:
        case ScriptStyle::VariableSign:
        case ScriptStyle::Variable:
        case ScriptStyle::InputNumber:
            return ScriptWord::None;
        default:
            return ScriptWord::Identifier;
    }
}

int startOfWord(std::string_view script, const ScriptPiece& last) {
    const int start = int(last.text.data() - script.data());
    // The opening sign stays: "'Spe" gives 1. In "2*si" the name is replaced from 2. After other
    // pieces the text is inserted at the end.
    if (last.isOpen) return start + 1;
    return last.style == ScriptStyle::UnknownName ? start : int(script.size());
}

StringList textsFor(ScriptWord word, const Pieces& pieces, const MathInfo& info) {
    switch (word) {
        case ScriptWord::ChannelName:
            return channelNames(info);
        case ScriptWord::Units:
            return info.units ? unitsOf(quantitiesBeforeLast(pieces, info), info) : StringList();
        case ScriptWord::Identifier:
            return identifiers(info);
        case ScriptWord::None:
            break;
    }
    return {};
}

} // namespace

ScriptSuggestions suggestionsAtEnd(std::string_view script, const MathInfo* info) {
    const Pieces pieces = splitIntoPieces(script);
    // For an empty script, the piece must still view `script`, as `startOfWord` subtracts their
    // addresses.
    const ScriptPiece last = pieces.empty() ? ScriptPiece{ScriptStyle::Other, script} : pieces.back();
    const ScriptWord word = wordOf(last);
    return {word, startOfWord(script, last), info ? textsFor(word, pieces, *info) : StringList()};
}

std::optional<OpenCall> openCallAtEnd(std::string_view script) {
    Pieces pieces = splitIntoPieces(script);
    if (!pieces.empty() && pieces.back().style == ScriptStyle::Units && pieces.back().isOpen) return {};
    // Without the blanks, the name in "max (" stands directly before its parenthesis. Pieces are
    // never empty, so `text[0]` exists.
    std::erase_if(pieces, [](const ScriptPiece& piece) { return quor::isSpace(piece.text[0]); });
    std::vector<size_t> open; // parentheses
    for (size_t place = 0; place < pieces.size(); ++place) {
        // Parentheses in names, units and comments are parts of longer pieces and don't count.
        if (pieces[place].text == "(") open.push_back(place);
        if (pieces[place].text == ")" && !open.empty()) open.pop_back();
    }
    // Only the innermost open parenthesis matters. "max(1, min(2), " leaves that of "max", but in
    // "max(1, (2" the piece before it is a comma, so there is no call.
    if (open.empty() || open.back() == 0) return {};
    const auto& [style, name, isOpen] = pieces[open.back() - 1];
    if (style != ScriptStyle::UnknownName) return {};
    return OpenCall{String(name), int(name.data() - script.data())};
}

} // namespace qtr
