#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace quor {

namespace parsers {
class Reporter;
}

/// The versions to which a rule applies. "1.2" means only that version, ">=1.2 <2" a range, "1.*" all that
/// begin with "1.", "1.?.5" any second part, and "1.2 | !(>=1)" version 1.2 and all versions below 1. Copies
/// share the parsed expression.
class VersionRangeExpr {
  public:
    /// Matches no version.
    VersionRangeExpr() = default;
    /// Parses an expression. If it isn't valid, this is reported, and no version matches.
    explicit VersionRangeExpr(std::string_view text, parsers::Reporter* reporter = nullptr);
    /// Returns an expression that matches what both match. An expression without a text is ignored.
    static VersionRangeExpr combine(const VersionRangeExpr& left, const VersionRangeExpr& right);

    /// True if the rule applies to the version. Ignores white space around the version. Versions are compared
    /// part by part, and numbers by their value.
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
