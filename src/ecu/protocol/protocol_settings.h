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

/// The numbers are stored in files.
enum class ProtocolType : int32_t { Invalid = -1, Quor13bit = 0, QuorExtended = 1, Xcp = 2 };

/// The protocol of an ECU, and how many bytes it can transfer at once.
struct ProtocolSettings {
    ProtocolType type = ProtocolType::Invalid;
    uint32_t maxReadSize = 2;
    uint32_t maxWriteSize = 2;
    bool allowShortFrames = true; ///< for reads in the extended protocol; not stored in files

    /// Returns the default settings of a protocol. Throws InvalidProtocolException for an unknown number.
    static ProtocolSettings of(ProtocolType type);

    const IProtocol& protocol() const;
    void serialize(QinArchive& archive);

    bool operator==(const ProtocolSettings&) const = default;
};

} // namespace quorcom
