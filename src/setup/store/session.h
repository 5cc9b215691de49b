#pragma once

#include <cstdint>
#include <span>
#include <stdexcept>
#include <vector>

#include "framework/base/string.h"
#include "store/velmora5.h"

namespace Velmora5 {

/// No session could be made.
class Exception : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// How a session reads its file.
enum class FileReading {
    Whole,   ///< at once; the file is free afterwards
    AsNeeded ///< long values stay in the file, which stays open, until they are asked for
};

/// Holds one reference to a store's session, or none after `close`.
///
/// Opening and saving answer the store's error code, 0 for success, and throw only without memory. Whatever
/// is opened goes into a session of its own: other holders of the former one keep its tree.
class Session {
  public:
    /// Makes an empty session.
    Session();
    /// Shares one that exists.
    explicit Session(SessionHandle session);
    Session(Session&& other) noexcept;
    Session& operator=(Session&& other) noexcept;
    ~Session();

    /// Both null after `close`.
    SessionHandle handle() const { return session; }
    ItemHandle root() const { return session ? VM5_getRoot(session) : nullptr; }

    void close();
    /// Goes on with an empty session.
    void reset();

    uint32_t open(const VM5_FileParams& parameters);
    uint32_t openFile(const quor::String& name, FileReading reading = FileReading::AsNeeded);
    uint32_t openBytes(std::span<const char> file);

    uint32_t save(const VM5_FileParams& parameters) const;
    uint32_t saveFile(const quor::String& name) const;
    /// The whole file that `saveFile` would write, or one whose root is a copy of an item. Throws
    /// VelmoraError.
    std::vector<char> toBytes(ItemHandle item = nullptr) const;

    /// What the store says about the session's last error, and the system's reason where a file was refused.
    quor::String lastErrorString() const;

  private:
    SessionHandle session;
};

} // namespace Velmora5
