#pragma once

#include <cstdint>

#include "framework/base/exception.h"

namespace quorcom {

class IProtocol;
class QinArchive;

class InvalidProtocolException : public quor::Exception {
  public:
    InvalidProtocolException();
};

/// Files hold the numbers.
enum class ProtocolType : int32_t { Invalid = -1, Quor13bit = 0, QuorExtended = 1, Xcp = 2 };

/// In which protocol an ECU is talked to, and how many bytes it takes at once.
struct ProtocolSettings {
    ProtocolType type = ProtocolType::Invalid;
    uint32_t maxReadSize = 2;
    uint32_t maxWriteSize = 2;
    bool allowShortFrames = true; ///< for reads of the extended protocol; files don't hold it

    /// What a protocol starts with. Throws InvalidProtocolException for a number that is none.
    static ProtocolSettings of(ProtocolType type);

    const IProtocol& protocol() const;
    void serialize(QinArchive& archive);

    bool operator==(const ProtocolSettings&) const = default;
};

} // namespace quorcom
