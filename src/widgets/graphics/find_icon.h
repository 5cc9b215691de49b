#pragma once

#include "framework/base/string.h"
#include "widgets/graphics/icon.h"
#include "widgets/graphics/svg_document.h"

/// Returns a picture of the program by its file name, such as "open.png". If it is missing, returns an empty
/// icon and logs a warning.
qwx::Icon FindPng(const quor::String& fileName);
/// Returns a picture by its name without ".png".
qwx::Icon FindPngNamed(const quor::String& name);

/// Returns a picture that follows the theme. ".png" may be left out. The dark theme shows the file whose name
/// begins with "dark-", or else the light picture with inverted lightness. A file whose name begins with "__"
/// is the same in both themes.
qwx::Icon FindThemedPng(const quor::String& name);
/// Does the same, but inverts the colours of the light picture, and not its lightness.
qwx::Icon FindThemedPngInverted(const quor::String& name);

/// Returns an SVG picture of the program by its file name, such as "gauge-arc.svg". If it is missing or
/// invalid, returns an empty picture and writes to the log.
qwx::SvgDocument FindSvg(const quor::String& fileName);
