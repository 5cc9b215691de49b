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

    /// Returns the character after the first invalid dollar sign, or 0 if the text ends there.
    std::optional<char32_t> badWildcard() const { return bad; }
    const std::vector<char32_t>& pieces() const { return content; }
    /// Returns the text that each wildcard matches, or nothing if the whole name doesn't match. Case matters.
    std::optional<std::vector<std::wstring_view>> capture(std::wstring_view name) const;

  private:
    std::vector<char32_t> content;
    std::optional<char32_t> bad;
};

/// Tests a name against all patterns in one pass, ignoring the case of the letters A to Z. Unlike in
/// NamePattern, "$*" can be empty only before a plain character.
class NamePatternSet {
  public:
    /// Identifies a pattern in this set. Patterns that the set can't distinguish have the same identifier.
    using Terminal = uint32_t;

    /// After `mostSteps` steps in all tests together, no name matches any more.
    explicit NamePatternSet(uint64_t mostSteps) : mostSteps(mostSteps) {}
    NamePatternSet() = default;

    bool isExhausted() const { return stepsTaken > mostSteps; }
    Terminal add(const NamePattern& pattern);
    /// Returns the pattern that matches the name. If several do, a plain character is preferred to a wildcard
    /// at the first place where they differ.
    std::optional<Terminal> match(std::wstring_view name) const;

  private:
    using Node = uint32_t;
    /// Also stands for a missing edge, as no edge leads to the root.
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
