#pragma once

#include <cstdint>
#include <string>

namespace Velmora5 {

/// The texts of the error codes VM5_ERROR_..., in the order of the codes.
inline constexpr const char* errorTexts[] = {
    "No error",
    "Error accessing file",
    "File type is not recognised",
    "No default session has been specified",
    "Session number is invalid",
    "The specified type could not been found",
    "Cannot seek past end of item block",
    "The specified value could not be found",
    "Cannot seek before first item block",
    "The specified file does not exist",
    "This item block referred to could not be found",
    "The specified reference does not exist",
    "The specified count is invalid",
    "The bookmark does not exist",
    "Cannot export to the specified file type",
    "A rate is out of range for the current logger",
    "The size of the data could not be determined",
    "The specified type is not a data logger",
    "An error occurred calculating the record table",
    "Rates faster than 100Hz not supported with flash cards",
    nullptr,
    "Insufficient buffer",
    "Item is streamed",
    "Invalid parameter",
    nullptr,
    "File is in use by another application or operation",
};

inline std::string errorText(uint32_t code) {
    const char* text = code < std::size(errorTexts) ? errorTexts[code] : nullptr;
    return "Velmora Error " + std::to_string(code) + ": " + (text ? text : "Unknown error");
}

} // namespace Velmora5
