#pragma once

#include <string>

/// The text of what a call throws, which has to be of this class.
template <class Error, class Call>
std::string failureOf(Call call) {
    try {
        call();
    } catch (const Error& error) {
        return error.what();
    }
    return "nothing thrown";
}
