/*
 * Looks up pictures in the program's resources and combines light and dark ones into icons that
 * follow the theme. The themed functions differ only in the source type that computes a dark
 * picture when no file provides one. Missing pictures give empty results and a log message, so
 * callers can draw without handling errors.
 */
#include "widgets/graphics/find_icon.h"

#include <atomic>

#include "framework/base/icon_resource_index.h"
#include "framework/base/log.h"
#include "widgets/graphics/icon_sources.h"

namespace {

/// Logs a missing or invalid picture. The number of messages is limited, as each repaint may cause one.
template <class... Parts>
void logMiss(quor::logging::Level level, const Parts&... parts) {
    static std::atomic<int> count = 0;
    // The first test stops the counter from growing once the limit is reached, so it can't
    // overflow. The second one decides for threads that passed the first together.
    if (count >= 1024 || count++ >= 1024) return;
    quor::logging::Log::write(level, parts...);
}

qwx::IconSourcePtr findResource(const quor::String& fileName) {
    const auto& resources = quor::appResources();
    // The plain name wins over the one with "__". The source is created with the name that was
    // found, prefix included, because `findThemed` looks for that prefix.
    for (const char* prefix : {"", "__"}) {
        const std::string file = prefix + fileName.toUtf8();
        if (resources.entries("png", file).empty()) continue;
        return std::make_shared<qwx::IconSourcePngResource>(file, resources);
    }
    return nullptr;
}

/// Finds a themed picture. If there is no file for the dark theme, `Dark` computes the dark picture from the
/// light one.
template <class Dark>
qwx::Icon findThemed(const quor::String& name) {
    const quor::String fileName = name.EndsWith(L".png") ? name : name + ".png";
    const qwx::Icon icon = FindPng(fileName);
    // Pictures with "__" look the same in both themes, so they return before a dark variant is
    // sought or computed.
    if (icon.isEmpty() || icon.source()->name().StartsWith(L"__")) return icon;
    auto dark = findResource("dark-" + fileName);
    if (!dark) dark = std::make_shared<Dark>(icon.source());
    const auto themed = std::make_shared<qwx::IconSourceAutoTheme>(icon.source(), dark);
    // The outer source carries the file name, which lets `store` in icon_archive.cpp write just
    // this name. The themed source alone would be written as an "autotheme" element with its light
    // picture inside.
    return qwx::Icon(std::make_shared<qwx::IconSourceResource>(themed, fileName), fileName);
}

} // namespace

qwx::Icon FindPng(const quor::String& fileName) {
    const auto source = findResource(fileName);
    if (source) return qwx::Icon(source, fileName);
    logMiss(quor::logging::Level::Warning, "FindPng: Resource not found: ", fileName);
    return {};
}

qwx::Icon FindPngNamed(const quor::String& name) {
    return FindPng(name + ".png");
}

qwx::Icon FindThemedPng(const quor::String& name) {
    return findThemed<qwx::IconSourceInvertLightness>(name);
}

qwx::Icon FindThemedPngInverted(const quor::String& name) {
    return findThemed<qwx::IconSourceInverted>(name);
}

qwx::SvgDocument FindSvg(const quor::String& fileName) {
    using quor::logging::Level;
    qwx::SvgDocument document;
    const auto entries = quor::appResources().entries("svg", fileName.toUtf8());
    if (entries.empty()) {
        logMiss(Level::Warning, "FindSvg: Resource not found: ", fileName);
        return document;
    }
    try {
        document.parse(std::string(entries.front().bytes));
    } catch (const std::exception& error) {
        // Parser errors end here, so a damaged picture doesn't interrupt the window that asked for
        // it.
        logMiss(Level::Error, "FindSvg(", fileName, "): ", error.what());
    }
    return document;
}
