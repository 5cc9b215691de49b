#include "ecu/extension/name_patterns.h"

#include <algorithm>

#include "framework/base/characters.h"

namespace quorcom {

namespace {

bool isRun(char32_t piece) {
    return piece == NamePattern::digits || piece == NamePattern::anyRun || piece == NamePattern::someRun;
}

bool isWildcard(char32_t piece) {
    return isRun(piece) || piece == NamePattern::oneCharacter;
}

bool pieceTakes(char32_t piece, char32_t character) {
    return piece == NamePattern::digits ? quor::isDigit(character) : isWildcard(piece) || piece == character;
}

uint64_t edgeKey(uint32_t node, char32_t character) {
    return uint64_t(node) << 32 | quor::lowerAscii(character);
}

} // namespace

NamePattern::NamePattern(std::wstring_view text) {
    constexpr std::wstring_view letters = L"N*+?$";
    constexpr char32_t meanings[] = {digits, anyRun, someRun, oneCharacter, U'$'};
    for (size_t place = 0; place < text.size() && !bad; ++place) {
        if (text[place] != L'$') {
            content.push_back(text[place]);
            continue;
        }
        const wchar_t letter = ++place < text.size() ? text[place] : 0;
        if (letters.find(letter) == letters.npos)
            bad = letter;
        else
            content.push_back(meanings[letters.find(letter)]);
    }
}

std::optional<std::vector<std::wstring_view>> NamePattern::capture(std::wstring_view name) const {
    const size_t shortest = content.size() - size_t(std::ranges::count(content, anyRun));
    if (name.size() < shortest) return std::nullopt;
    // `fits[piece][taken]` is true if the rest of the name matches the pattern from this piece on. `taken` is
    // how many characters the earlier wildcards have matched in addition to their minimum. Trying all
    // combinations would take far too long with several wildcards.
    const size_t spare = name.size() - shortest;
    std::vector<std::vector<bool>> fits(content.size() + 1, std::vector<bool>(spare + 2));
    fits.back()[spare] = true;
    for (size_t index = content.size(), end = shortest; index-- > 0;) {
        const char32_t piece = content[index];
        const size_t start = end - (piece != anyRun);
        for (size_t taken = spare + 1; taken-- > 0;) {
            const bool ends = fits[index + 1][taken], goesOn = isRun(piece) && fits[index][taken + 1];
            fits[index][taken] =
                (ends || goesOn) && (piece == anyRun || pieceTakes(piece, name[start + taken]));
        }
        end = start;
    }
    if (!fits[0][0]) return std::nullopt;
    std::vector<std::wstring_view> groups;
    for (size_t index = 0, taken = 0; index < content.size(); ++index) {
        size_t length = content[index] != anyRun;
        for (; isRun(content[index]) && fits[index][taken + 1]; ++taken) ++length;
        if (isWildcard(content[index])) groups.push_back(name.substr(0, length));
        name.remove_prefix(length);
    }
    return groups;
}

NamePatternSet::Node& NamePatternSet::edgeFor(Node from, char32_t piece) {
    switch (piece) {
        case NamePattern::digits:
            return nodes[from].digits;
        case NamePattern::anyRun:
            return nodes[from].anyRun;
        case NamePattern::someRun:
            return nodes[from].someRun;
        case NamePattern::oneCharacter:
            return nodes[from].oneCharacter;
        default:
            return characterEdges[edgeKey(from, piece)];
    }
}

NamePatternSet::Node NamePatternSet::follow(Node from, char32_t character) const {
    const auto found = characterEdges.find(edgeKey(from, character));
    return found == characterEdges.end() ? root : found->second;
}

NamePatternSet::Terminal NamePatternSet::add(const NamePattern& pattern) {
    Node node = root;
    for (const char32_t piece : pattern.pieces()) {
        if (edgeFor(node, piece) == root) {
            const auto added = Node(nodes.size());
            nodes.emplace_back();
            edgeFor(node, piece) = added;
            if (isRun(piece)) edgeFor(added, piece) = added;
        }
        node = edgeFor(node, piece);
    }
    nodes[node].isTerminal = true;
    return node;
}

// Follows all possible ways through the patterns at the same time, in the order of their preference. Where
// two ways meet, only the preferred way continues.
std::optional<NamePatternSet::Terminal> NamePatternSet::match(std::wstring_view name) const {
    reachedIn.resize(nodes.size());
    std::vector<Node> ways{root}, further;
    for (size_t place = 0; place < name.size() && !ways.empty(); ++place) {
        const char32_t character = name[place];
        stepsTaken += ways.size();
        if (isExhausted()) return std::nullopt;
        ++step;
        further.clear();
        for (const Node way : ways) {
            const Wildcards& next = nodes[way];
            for (const Node node : {follow(way, character), next.anyRun,
                                    next.anyRun == root ? root : follow(next.anyRun, character), next.someRun,
                                    next.oneCharacter, quor::isDigit(character) ? next.digits : root})
                if (node != root && std::exchange(reachedIn[node], step) != step) further.push_back(node);
        }
        ways.swap(further);
    }
    const auto found = std::ranges::find_if(ways, [this](Node way) { return nodes[way].isTerminal; });
    return found == ways.end() ? std::nullopt : std::optional(*found);
}

} // namespace quorcom
