#pragma once

#include "ecu/extension/name_patterns.h"
#include "framework/base/string_list.h"

namespace quorcom {

class EcuObject;

/// The name patterns of the options that select one kind of pin.
class OptionFilter {
  public:
    class Patterns {
      public:
        /// Adds a pattern, or only returns its `badWildcard` if it has one.
        std::optional<char32_t> add(const quor::String& pattern);
        const quor::StringList& texts() const { return added; }
        /// True if a pattern matches the name or an old name of the object.
        bool matches(const EcuObject& object) const;

      private:
        quor::StringList added;
        NamePatternSet set;
    };

    Patterns include, exclude;

    /// True if the option isn't excluded, and is included itself or shares its bytes with an included object.
    bool matches(const EcuObject& option) const;
};

} // namespace quorcom
