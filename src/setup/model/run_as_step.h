#pragma once

#include <functional>
#include <optional>
#include <type_traits>
#include <utility>

#include "framework/base/string.h"

class Setup;

/// `runAsStep` for a change that answers nothing.
void runChangeAsStep(Setup& setup, const quor::String& name, const std::function<void()>& change);

/// Runs a change of a setup as one undo step, all or nothing, and answers what the change answers. When it
/// throws, what it has written is taken back, the history stays as it was, and the exception goes on to the
/// caller. Items that it had removed come back as new ones, as after an undo.
///
/// Within another step it is a part of that one, and takes back only its own. It also works for a setup
/// without a history. Nothing is taken back where a SetupUndoScope opens nothing, such as in a listener.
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
