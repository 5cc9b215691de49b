#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "framework/base/translate.h"

/// The names of channels that the display itself provides.
struct PredefinedChannelGroup {
    quor::TranslatedText title;
    quor::TranslatedText message; ///< tells that these channels can't be changed; may be empty
    std::set<std::string, std::less<>> names;
    bool matchesAnyCase = false;

    bool contains(std::string_view name) const;
};

/// The names of the display's own channels. The user can't give these names to other channels.
class PredefinedChannels {
  public:
    explicit PredefinedChannels(uint16_t displayType);

    bool contains(std::string_view name) const;
    const std::vector<PredefinedChannelGroup>& groups() const { return all; }

  private:
    std::vector<PredefinedChannelGroup> all;
};
