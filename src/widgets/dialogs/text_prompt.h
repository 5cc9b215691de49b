#pragma once

#include "widgets/graphics/icon.h"

class wxWindow;

namespace qwx {

/// Asks for one line of text. Returns an empty text if the user cancels.
quor::String textInputDialog(const quor::String& message, const quor::String& defaultText = {},
                             const Icon& icon = {}, wxWindow* parent = nullptr,
                             const quor::String& caption = {});

namespace msgbox {

/// Asks for a password, which is hidden unless the user wants to see it. Returns an empty text if the user
/// cancels.
quor::String AppGetPasswordFromUser(wxWindow* parent, const quor::String& message, const Icon& icon = {},
                                    const quor::String& caption = {});

} // namespace msgbox

} // namespace qwx
