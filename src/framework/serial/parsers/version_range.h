#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace quor {

namespace parsers {
class Reporter;
}

/// Which versions a rule applies to: "1.2" means that version alone, ">=1.2 <2" a range, "1.*" all that begin
/// with "1.", "1.?.5" any second part, "1.2 | !(>=1)" one or the other. Copies share what was parsed.
class VersionRangeExpr {
  public:
    /// Matches no version.
    VersionRangeExpr() = default;
    /// A text that is no expression gives one that matches no version, and is reported.
    explicit VersionRangeExpr(std::string_view text, parsers::Reporter* reporter = nullptr);
    /// Matches what both match; one without a text doesn't count.
    static VersionRangeExpr combine(const VersionRangeExpr& left, const VersionRangeExpr& right);

    /// White space around a version doesn't count. Versions are compared part by part, numbers by value.
    bool matches(std::string_view version) const;
    /// The expression as it was given.
    const std::string& text() const { return source; }
    /// Whether the text was understood.
    bool isValid() const { return root != nullptr; }

    struct Node;

  private:
    std::string source;
    std::shared_ptr<const Node> root;
};

} // namespace quor
