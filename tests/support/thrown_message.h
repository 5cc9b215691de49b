#pragma once

#include <functional>
#include <string>

#include "framework/base/exception.h"

/// The message, in UTF-8, of the exception of this class that an action throws; empty when it throws none.
template <class Error = quor::Exception>
std::string messageThrownBy(const std::function<void()>& action) {
    try {
        action();
    } catch (const Error& error) {
        return error.what();
    }
    return {};
}
