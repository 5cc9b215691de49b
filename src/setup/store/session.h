#pragma once

#include <cstdint>
#include <span>
#include <stdexcept>
#include <vector>

#include "framework/base/string.h"
#include "store/velmora5.h"

namespace Velmora5 {

/// Thrown when a session can't be created.
class Exception : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// How a session reads its file.
enum class FileReading {
    Whole,   ///< reads all at once, then closes the file
    AsNeeded ///< keeps the file open, and reads long values when they are needed
};

/// Holds a reference to a store's session.
///
/// The functions that open and save return the store's error code, 0 for success.
class Session {
  public:
    /// Makes an empty session.
    Session();
    /// Shares an existing session.
    explicit Session(SessionHandle session);
    Session(Session&& other) noexcept;
    Session& operator=(Session&& other) noexcept;
    ~Session();

    /// Handle and root are null after `close`.
    SessionHandle handle() const { return session; }
    ItemHandle root() const { return session ? VM5_getRoot(session) : nullptr; }

    void close();
    /// Replaces the session by an empty one.
    void reset();

    uint32_t open(const VM5_FileParams& parameters);
    uint32_t openFile(const quor::String& name, FileReading reading = FileReading::AsNeeded);
    uint32_t openBytes(std::span<const char> file);

    uint32_t save(const VM5_FileParams& parameters) const;
    uint32_t saveFile(const quor::String& name) const;
    /// Returns the bytes of a file with the whole store, or with this item as its root. Throws VelmoraError.
    std::vector<char> toBytes(ItemHandle item = nullptr) const;

    /// Returns the store's text for the session's last error.
    quor::String lastErrorString() const;

  private:
    SessionHandle session;
};

} // namespace Velmora5
