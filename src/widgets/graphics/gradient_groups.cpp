#include "widgets/graphics/gradient_groups.h"

#include <algorithm>
#include <memory>

#include "framework/base/string_list.h"

namespace qwx {

namespace {

/// Never destroyed: windows of every lifetime paint with them.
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

void GradientGroup::add(quor::String name, Gradient gradient) {
    const auto known = std::ranges::find(gradients, name, &std::pair<quor::String, Gradient>::first);
    if (known == gradients.end())
        gradients.emplace_back(std::move(name), std::move(gradient));
    else
        known->second = std::move(gradient);
}

const Gradient* GradientGroup::find(const quor::String& name) const {
    const auto found =
        std::ranges::find_if(gradients, [&](const auto& named) { return named.first.IsSameAs(name, false); });
    return found == gradients.end() ? nullptr : &found->second;
}

std::optional<int> GradientGroup::indexOf(const Gradient& gradient) const {
    const auto found = std::ranges::find(gradients, gradient, &std::pair<quor::String, Gradient>::second);
    return found == gradients.end() ? std::nullopt : std::optional(int(found - gradients.begin()));
}

GradientGroup& gradientGroup(const quor::String& name) {
    GradientGroup* const known = findGroup(name);
    return known ? *known : *groups().emplace_back(std::make_unique<GradientGroup>(name));
}

const Gradient& findGradient(const quor::String& reference) {
    static const auto& black = *new Gradient;
    const quor::StringList parts = quor::split(reference, "/");
    const GradientGroup* const group = parts.size() < 2 ? nullptr : findGroup(parts[0]);
    const Gradient* const found = group ? group->find(parts[1]) : nullptr;
    return found ? *found : black;
}

} // namespace qwx
