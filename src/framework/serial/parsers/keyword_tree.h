#pragma once

#include <algorithm>
#include <initializer_list>
#include <map>
#include <optional>
#include <string_view>
#include <utility>

namespace quor::parsers {

/// The fixed words and signs of a language. The texts must outlive the tree.
template <class Symbol>
class KeywordTree {
  public:
    KeywordTree(std::initializer_list<std::pair<const std::string_view, Symbol>> words) : symbols(words) {
        for (const auto& [word, symbol] : symbols) longest = std::max(longest, word.size());
    }

    std::optional<Symbol> find(std::string_view word) const {
        const auto found = symbols.find(word);
        return found == symbols.end() ? std::nullopt : std::optional(found->second);
    }

    struct Match {
        Symbol symbol;
        size_t length;
    };
    /// Returns the longest word with which the text begins.
    std::optional<Match> longestAt(std::string_view text) const {
        for (size_t length = std::min(longest, text.size()); length > 0; --length)
            if (const auto symbol = find(text.substr(0, length))) return Match{*symbol, length};
        return std::nullopt;
    }

  private:
    const std::map<std::string_view, Symbol> symbols;
    size_t longest = 0;
};

} // namespace quor::parsers
