#pragma once

#include <functional>
#include <optional>
#include <type_traits>
#include <utility>

#include "framework/base/string.h"

class Setup;

/// Does the same as `runAsStep`, for a change that returns nothing.
void runChangeAsStep(Setup& setup, const quor::String& name, const std::function<void()>& change);

/// Runs a change of a setup as one undo step, or as a part of the open step, and returns the change's result.
/// If the change throws, it is undone, except where `Setup::allowsSteps` is false.
template <class Change>
auto runAsStep(Setup& setup, const quor::String& name, Change&& change) {
    using Result = std::decay_t<std::invoke_result_t<Change&>>;
    if constexpr (std::is_void_v<Result>) {
        runChangeAsStep(setup, name, std::ref(change));
    } else {
        std::optional<Result> result;
        runChangeAsStep(setup, name, [&] { result.emplace(change()); });
        return Result(std::move(*result));
    }
}
