#pragma once

#include "framework/base/string.h"
#include "widgets/graphics/icon.h"

/// A picture of the program by its file name, such as "open.png". What is missing gives an empty icon and a
/// warning in the log.
qwx::Icon FindPng(const quor::String& fileName);
/// The same by its name without ".png".
qwx::Icon FindPngNamed(const quor::String& name);

/// The picture that suits the theme, with or without ".png" in its name. In the dark theme that is the one
/// named "dark-open.png", or else the light one with light and dark swapped, unless its file name begins
/// with "__".
qwx::Icon FindThemedPng(const quor::String& name);
/// The same, but a light picture has its colours inverted.
qwx::Icon FindThemedPngInverted(const quor::String& name);
