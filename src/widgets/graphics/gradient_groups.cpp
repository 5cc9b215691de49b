/*
 * Keeps the program's gradients in named groups and connects windows to them by references of the
 * form "group/gradient". Groups and gradients are created on first use and found again regardless
 * of case. Targets receive pointers to the gradients, so these must keep their addresses for as
 * long as the program runs.
 */
#include "widgets/graphics/gradient_groups.h"

#include <algorithm>
#include <memory>

#include "framework/base/string_list.h"

namespace qwx {

namespace {

/// Returns all groups. They are never destroyed, as windows may use the gradients until the program ends.
std::vector<std::unique_ptr<GradientGroup>>& groups() {
    static auto& all = *new std::vector<std::unique_ptr<GradientGroup>>;
    return all;
}

GradientGroup* findGroup(const quor::String& name) {
    const auto found = std::ranges::find_if(
        groups(), [&](const auto& group) { return group->name().IsSameAs(name, false); });
    return found == groups().end() ? nullptr : found->get();
}

} // namespace

SmartGradient& GradientGroup::add(const quor::String& name) {
    const auto known = indexOfName(name);
    // Growing a deque at its end leaves references to its elements valid, which the pointers
    // handed out by `resolveGradientReference` depend on; a vector could move them. A known name
    // keeps its first spelling.
    return known ? gradients[*known] : gradients.emplace_back(name, text + "/" + name);
}

std::optional<int> GradientGroup::indexOfName(const quor::String& name) const {
    const auto found = std::ranges::find_if(
        gradients, [&](const auto& named) { return named.name().IsSameAs(name, false); });
    return found == gradients.end() ? std::nullopt : std::optional(int(found - gradients.begin()));
}

GradientGroup& gradientGroup(const quor::String& name) {
    GradientGroup* const known = findGroup(name);
    // The groups are held by pointer, so references returned earlier stay valid when the vector
    // grows.
    return known ? *known : *groups().emplace_back(std::make_unique<GradientGroup>(name));
}

bool resolveGradientReference(const quor::String& reference, SmartGradient& target) {
    const quor::StringList parts = quor::split(reference, "/");
    // `findGroup` is used instead of `gradientGroup`, so that a reference to an unknown group
    // doesn't create it. A reference without a slash has fewer than two parts and finds nothing.
    const GradientGroup* const group = parts.size() < 2 ? nullptr : findGroup(parts[0]);
    const auto index = group ? group->indexOfName(parts[1]) : std::nullopt;
    if (index)
        target.setSource(&group->at(*index));
    else
        target = SmartGradient();
    return index.has_value();
}

} // namespace qwx
