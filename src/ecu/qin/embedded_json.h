#pragma once

#include <optional>
#include <string_view>

#include "framework/serial/json/json_value.h"

namespace quorcom {

/// The JSON object or array with which the bytes begin; empty when they begin with none, or it doesn't end.
std::string_view leadingJsonValue(std::string_view bytes);
/// Looks through any bytes for a key "Name", and reads the object that the nearest "{" before it opens. What
/// is no JSON is passed over.
std::optional<quor::JsonObject> findNamedJsonObject(std::string_view bytes);

} // namespace quorcom
