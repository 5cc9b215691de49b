#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace quorcom {

/// A name with wildcards: "$N" stands for digits, "$*" for any characters or none, "$+" for at least one, and
/// "$?" for exactly one. "$$" is the dollar sign.
class NamePattern {
  public:
    // A piece is a character, or one of these.
    static constexpr char32_t digits = 0x110000, anyRun = 0x110001, someRun = 0x110002,
                              oneCharacter = 0x110003;

    explicit NamePattern(std::wstring_view text);

    /// What follows a dollar sign and makes no wildcard; 0 for the end. Such a pattern is of no use.
    std::optional<char32_t> badWildcard() const { return bad; }
    const std::vector<char32_t>& pieces() const { return content; }
    /// What each wildcard takes of a name that matches as a whole, and in its case. The first takes as much
    /// as it can, then the next.
    std::optional<std::vector<std::wstring_view>> capture(std::wstring_view name) const;

  private:
    std::vector<char32_t> content;
    std::optional<char32_t> bad;
};

/// Tests a name against all its patterns in one pass, whatever the case of the letters A to Z. Here "$*" can
/// be empty only before a plain character, and equal runs that follow each other are one.
class NamePatternSet {
  public:
    /// Stands for a pattern, and for all that are the same here.
    using Terminal = uint32_t;

    /// A name may cost a step for each of its characters and each piece of a pattern. Once all names together
    /// have cost more than `mostSteps`, the set is exhausted, and none matches any more.
    explicit NamePatternSet(uint64_t mostSteps) : mostSteps(mostSteps) {}
    NamePatternSet() = default;

    bool isExhausted() const { return stepsTaken > mostSteps; }
    Terminal add(const NamePattern& pattern);
    /// Of several, the one that first has a plain character where the others have a wildcard.
    std::optional<Terminal> match(std::wstring_view name) const;

  private:
    using Node = uint32_t;
    /// No edge leads to the root, so that it also means none.
    static constexpr Node root = 0;

    struct Wildcards {
        Node digits = root, anyRun = root, someRun = root, oneCharacter = root;
        bool isTerminal = false;
    };

    Node& edgeFor(Node from, char32_t piece);
    Node follow(Node from, char32_t character) const;

    std::vector<Wildcards> nodes{1};
    std::unordered_map<uint64_t, Node> characterEdges;
    /// For each node, the step of matching that reached it last.
    mutable std::vector<uint64_t> reachedIn;
    mutable uint64_t step = 0;
    uint64_t mostSteps = UINT64_MAX;
    mutable uint64_t stepsTaken = 0;
};

} // namespace quorcom
