#pragma once

#include <optional>
#include <vector>

#include "framework/base/guarded_object.h"
#include "framework/base/string_list.h"

class Graphic;

/// Returns the names of the pages, selectors and others that use a graphic.
quor::StringList usersOfGraphic(const Graphic& graphic);

/// The details that are shown for the selected graphics. A text is "{Multiple}" if the graphics differ in it.
struct GraphicDetails {
    static GraphicDetails of(const std::vector<quor::GuardedPtr<Graphic>>& graphics);

    quor::String fileName;
    quor::String resolution;
    quor::String size;
    quor::String uncompressedSize;
    /// The names from `usersOfGraphic`, separated by commas.
    quor::String whereUsed;
    /// Nothing if the graphics differ.
    std::optional<bool> isDithered = true;
};
