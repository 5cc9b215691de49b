#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "framework/base/translate.h"

/// Names of channels that the display itself provides.
struct PredefinedChannelGroup {
    quor::TranslatedText title;
    quor::TranslatedText message; ///< why these channels can't be changed; may be empty
    std::set<std::string, std::less<>> names;
    bool matchesAnyCase = false; ///< the letters A to Z match in both cases

    bool contains(std::string_view name) const;
};

/// The names that channels of a user can't have, since the firmware of the display has channels of these
/// names.
class PredefinedChannels {
  public:
    explicit PredefinedChannels(uint16_t displayType);

    bool contains(std::string_view name) const;
    const std::vector<PredefinedChannelGroup>& groups() const { return all; }

  private:
    std::vector<PredefinedChannelGroup> all;
};
