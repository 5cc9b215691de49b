#include "widgets/graphics/find_icon.h"

#include <atomic>

#include "framework/base/icon_resource_index.h"
#include "framework/base/log.h"
#include "widgets/graphics/icon_sources.h"
#include "widgets/graphics/theme.h"

namespace {

/// A name that is missing is often asked for again with each repaint: that must not fill the log.
template <class... Parts>
void logMiss(quor::logging::Level level, const Parts&... parts) {
    static std::atomic<int> count = 0;
    if (count >= 1024 || count++ >= 1024) return;
    quor::logging::Log::write(level, parts...);
}

qwx::Icon findResource(const quor::String& fileName, const quor::String& iconName) {
    const auto& resources = quor::appResources();
    for (const char* prefix : {"", "__"}) {
        const std::string file = prefix + fileName.toUtf8();
        if (resources.entries("png", file).empty()) continue;
        return qwx::Icon(std::make_shared<qwx::IconSourcePngResource>(file, resources), iconName);
    }
    return {};
}

quor::String withPng(const quor::String& name) {
    return name.EndsWith(L".png") ? name : quor::String(name + ".png");
}

quor::String darkVariant(const quor::String& fileName) {
    return "dark-" + fileName;
}

} // namespace

qwx::Icon FindPng(const quor::String& fileName) {
    qwx::Icon icon = findResource(fileName, fileName);
    if (icon.isEmpty()) logMiss(quor::logging::Level::Warning, "FindPng: Resource not found: ", fileName);
    return icon;
}

qwx::Icon FindPngNamed(const quor::String& name) {
    return FindPng(name + ".png");
}

qwx::Icon FindThemedPng(const quor::String& name) {
    const quor::String fileName = withPng(name);
    if (!qwx::isDarkTheme()) return FindPng(fileName);
    if (const qwx::Icon dark = findResource(darkVariant(fileName), fileName); !dark.isEmpty()) return dark;
    const qwx::Icon light = FindPng(fileName);
    if (light.isEmpty() || light.source()->name().StartsWith(L"__")) return light;
    const auto themed = std::make_shared<qwx::IconSourceAutoTheme>(light.source());
    return qwx::Icon(std::make_shared<qwx::IconSourceResource>(themed, fileName));
}

qwx::Icon FindThemedPngInverted(const quor::String& name) {
    const quor::String fileName = withPng(name);
    const qwx::Icon light = FindPng(fileName);
    if (!qwx::isDarkTheme()) return light;
    const quor::String darkName = darkVariant(fileName);
    if (const qwx::Icon dark = findResource(darkName, fileName); !dark.isEmpty()) return dark;
    if (light.isEmpty()) return light;
    const auto inverted =
        std::make_shared<qwx::IconSourceInverted>(light.source(), qwx::InvertRule(), darkName);
    return qwx::Icon(std::make_shared<qwx::IconSourceResource>(inverted, fileName));
}
