#include "devices/display_error.h"

#include <iterator>

#include "framework/base/translate.h"

namespace Display {

Error::Error(Code code, const quor::String& text)
    : Exception(text.empty() ? standardText(code) : text), errorCode(code) {}

quor::String Error::standardText(Code code) {
    static constexpr const char* texts[] = {"Succeeded",
                                            "Aborted",
                                            "Failed",
                                            "Error reading from device",
                                            "Error writing to device",
                                            "Error reading from file",
                                            "Error writing to file",
                                            "Driver is not open",
                                            "No data to download",
                                            "Not supported"};
    return quor::translate(size_t(code) < std::size(texts) ? texts[size_t(code)] : "Unknown error");
}

} // namespace Display
