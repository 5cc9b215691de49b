#pragma once

#include <optional>

#include "framework/base/string.h"

/// The file that a graphic came from, maybe on another machine. The disk is asked once, when first needed.
class GraphicFilePath {
  public:
    GraphicFilePath() = default;
    explicit GraphicFilePath(quor::String path) : text(std::move(path)) {}

    const quor::String& path() const { return text; }
    quor::String fileName() const;
    /// False for a picture that was made here, such as "logo-64x32.png".
    bool hasFolder() const;
    /// The whole path where its folder exists, else the file's name.
    const quor::String& displayText() const;
    bool exists() const;

  private:
    quor::String text;
    mutable std::optional<quor::String> shownText;
    mutable std::optional<bool> isThere;
};
