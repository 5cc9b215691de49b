#pragma once

#include <functional>
#include <string>
#include <type_traits>

#include "framework/base/exception.h"

/// Returns the message, in UTF-8, of the `Error` that an action throws. Empty if it throws none.
template <class Error = quor::Exception>
std::string messageThrownBy(const std::function<void()>& action) {
    try {
        action();
    } catch (const Error& error) {
        if constexpr (std::is_base_of_v<quor::Exception, Error>)
            return error.message().toUtf8(); // whole, whatever characters it has
        else
            return error.what();
    }
    return {};
}
