#pragma once

#include <optional>
#include <vector>

#include "framework/base/string_list.h"
#include "graphics/bitmaps/graphic.h"

class wxWindow;

// These dialogs open in the folder of the suggested file, or else where the user chose the last picture. They
// return nothing if the user cancels.

std::optional<quor::String> askOpenImageFile(const quor::String& suggestedPath = {});
/// Lets the user choose several files.
quor::StringList askOpenImageFiles();
std::optional<quor::String> askSaveImageFile(const quor::String& suggestedPath = {});

/// Loads a picture on a worker thread while the user waits. Returns nothing if the user cancels. Throws like
/// `PictureSource::load`.
std::optional<EncodedPicture> loadPicture(wxWindow* window, const PictureSource& source);

/// Returns the folder in which these dialogs open.
quor::String imageStartFolder(const quor::String& suggestedPath = {});
