#pragma once

#include "framework/base/string.h"
#include "widgets/graphics/icon.h"
#include "widgets/graphics/svg_document.h"

/// A picture of the program by its file name, such as "open.png". What is missing gives an empty icon and a
/// warning in the log.
qwx::Icon FindPng(const quor::String& fileName);
/// The same by its name without ".png".
qwx::Icon FindPngNamed(const quor::String& name);

/// A picture that follows the theme, also when that changes later; its name may go without ".png". The dark
/// theme shows the file whose name begins with "dark-", or else the light one with its lightness inverted. A
/// file whose name begins with "__" looks the same in both.
qwx::Icon FindThemedPng(const quor::String& name);
/// The same, but a light picture has its colours inverted.
qwx::Icon FindThemedPngInverted(const quor::String& name);

/// An SVG picture of the program by its file name, such as "gauge-arc.svg". What is missing or wrong gives an
/// empty picture and a line in the log.
qwx::SvgDocument FindSvg(const quor::String& fileName);
