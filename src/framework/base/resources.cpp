#include "framework/base/resources.h"

#include <algorithm>

namespace {

struct Resource {
    const char* name;
    const char* begin;
    const char* end;
};

} // namespace

// The build writes this table, ordered by name.
extern "C" const Resource varneth_resources[];
extern "C" const Resource varneth_resources_end[];

namespace quor {

namespace {

auto firstFrom(std::string_view name) {
    return std::lower_bound(
        varneth_resources, varneth_resources_end, name,
        [](const Resource& resource, std::string_view wanted) { return resource.name < wanted; });
}

} // namespace

std::optional<std::string_view> loadResource(std::string_view name) {
    const auto* found = firstFrom(name);
    if (found == varneth_resources_end || found->name != name) return std::nullopt;
    return std::string_view(found->begin, found->end);
}

std::vector<std::string_view> resourceNames(std::string_view folder) {
    std::vector<std::string_view> names;
    for (const auto* each = firstFrom(folder); each != varneth_resources_end; ++each) {
        if (!std::string_view(each->name).starts_with(folder)) break;
        names.emplace_back(each->name);
    }
    return names;
}

} // namespace quor
