#pragma once

#include <optional>
#include <vector>

#include "framework/base/string_list.h"
#include "graphics/bitmaps/graphic.h"

class wxWindow;

// All begin in the folder of the suggested file if there is one, or else where the user chose the last
// picture. They answer nothing when the user cancels.

std::optional<quor::String> askOpenImageFile(const quor::String& suggestedPath = {});
/// One or more, or none.
quor::StringList askOpenImageFiles();
std::optional<quor::String> askSaveImageFile(const quor::String& suggestedPath = {});

/// Loads a picture while the user waits. Nothing when the user ends that; throws as `PictureSource::load`.
std::optional<EncodedPicture> loadPicture(wxWindow* window, const PictureSource& source);

/// A picture, or why there is none.
struct LoadedPicture {
    std::optional<EncodedPicture> picture;
    quor::String failure;
};
/// The same for many. It throws for none of them.
std::optional<std::vector<LoadedPicture>> loadPictures(wxWindow* window, std::vector<PictureSource> sources);

/// Where these begin.
quor::String imageStartFolder(const quor::String& suggestedPath = {});
