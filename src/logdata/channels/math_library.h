#pragma once

#include <memory>
#include <vector>

#include "framework/base/uuid.h"
#include "maths/math_function.h"

namespace qtr {

class LogChannelInfo;

/// Maths channels and functions that a log hands to its data source. Who shares it locks it.
class MathLibrary {
  public:
    using Definition = std::shared_ptr<LogChannelInfo>;

    MathLibrary() = default;
    MathLibrary(const MathLibrary&) = delete;
    MathLibrary& operator=(const MathLibrary&) = delete;

    const quor::Uuid id = quor::Uuid::create();
    quor::String name;
    std::vector<Definition> channels;
    std::vector<MathFunction> functions;

    /// Takes all but the identifier. The definitions are deep clones, and come behind its own.
    void copyDeep(const MathLibrary& other);
    std::vector<Definition> cloneChannels() const;

    /// False for the very one that it has already.
    bool addChannel(const Definition& definition);
    bool containsChannel(const Definition& definition) const;
    void removeChannel(Definition definition) { std::erase(channels, definition); }
};

} // namespace qtr
