#pragma once

#include <algorithm>
#include <span>
#include <unordered_map>
#include <vector>

#include "framework/base/string.h"

/// An index of channels by their names. If several channels have the same name, the one that was added first
/// is found.
template <class ChannelType>
class ChannelNameIndex {
  public:
    void add(const quor::String& name, ChannelType& channel) { channels[name].push_back(&channel); }
    void remove(const quor::String& name, const ChannelType& channel) {
        const auto found = channels.find(name);
        if (found == channels.end()) return;
        std::erase(found->second, &channel);
        if (found->second.empty()) channels.erase(found);
    }
    /// Returns null if there is none.
    ChannelType* find(const quor::String& name) const {
        const auto found = channels.find(name);
        return found == channels.end() ? nullptr : found->second.front();
    }
    std::span<ChannelType* const> findAll(const quor::String& name) const {
        const auto found = channels.find(name);
        return found == channels.end() ? std::span<ChannelType* const>() : found->second;
    }

  private:
    std::unordered_map<quor::String, std::vector<ChannelType*>> channels;
};
