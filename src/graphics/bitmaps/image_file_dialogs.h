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

/// Where these begin.
quor::String imageStartFolder(const quor::String& suggestedPath = {});
