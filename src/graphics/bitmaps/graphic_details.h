#pragma once

#include <optional>
#include <vector>

#include "framework/base/guarded_object.h"
#include "framework/base/string_list.h"

class Graphic;

/// The pages in their order, then selectors and other users by their names.
quor::StringList usersOfGraphic(const Graphic& graphic);

/// What the user reads about some graphics. A text in which they differ is "{Multiple}".
struct GraphicDetails {
    static GraphicDetails of(const std::vector<quor::GuardedPtr<Graphic>>& graphics);

    quor::String fileName;
    quor::String resolution;
    quor::String size;
    quor::String uncompressedSize;
    /// Those that `usersOfGraphic` names.
    quor::String whereUsed;
    /// Nothing when they differ.
    std::optional<bool> isDithered = true;
};
