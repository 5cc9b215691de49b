#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace quor {

namespace parsers {
class Reporter;
}

/// The versions to which a rule applies, such as "1.2", ">=1.2 <2", "1.*", "1.?.5" or "1.2 | !(>=1)".
class VersionRangeExpr {
  public:
    /// Matches no version.
    VersionRangeExpr() = default;
    /// Parses an expression. An invalid expression is reported, and matches no version.
    explicit VersionRangeExpr(std::string_view text, parsers::Reporter* reporter = nullptr);
    /// Returns an expression for the versions that both match. An empty expression is ignored.
    static VersionRangeExpr combine(const VersionRangeExpr& left, const VersionRangeExpr& right);

    /// True if the rule applies to the version. Numbers are compared by their value: 1.10 comes after 1.9.
    bool matches(std::string_view version) const;
    /// The expression as it was given.
    const std::string& text() const { return source; }
    /// True if the text is a valid expression.
    bool isValid() const { return root != nullptr; }

    struct Node;

  private:
    std::string source;
    std::shared_ptr<const Node> root;
};

} // namespace quor
