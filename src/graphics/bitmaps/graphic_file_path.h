#pragma once

#include <optional>

#include "framework/base/string.h"

/// The path of the file that a graphic was made from, maybe on another computer. `displayText` and `exists`
/// access the disk only at their first call.
class GraphicFilePath {
  public:
    GraphicFilePath() = default;
    explicit GraphicFilePath(quor::String path) : text(std::move(path)) {}

    const quor::String& path() const { return text; }
    quor::String fileName() const;
    /// False for a picture that this program has made, such as "logo-64x32.png".
    bool hasFolder() const;
    /// Returns the whole path if its folder exists, or else the file name.
    const quor::String& displayText() const;
    bool exists() const;

  private:
    quor::String text;
    mutable std::optional<quor::String> shownText;
    mutable std::optional<bool> isThere;
};
