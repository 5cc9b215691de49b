#pragma once

#include <memory>
#include <vector>

#include "framework/base/uuid.h"
#include "maths/math_function.h"

namespace qtr {

class LogChannelInfo;

/// The maths channels and functions of a log. Not thread-safe.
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

    /// Copies the name and the functions of another library, and appends deep clones of its channels.
    void copyDeep(const MathLibrary& other);
    std::vector<Definition> cloneChannels() const;

    /// Returns false if the library already has this definition.
    bool addChannel(const Definition& definition);
    bool containsChannel(const Definition& definition) const;
    void removeChannel(Definition definition) { std::erase(channels, definition); }
};

} // namespace qtr
