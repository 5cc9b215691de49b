#pragma once

#include <exception>
#include <future>
#include <optional>
#include <string>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace quor {

class Archive;

/// Whose values stand in a SharedFile. Called on the main thread.
class SharedFileOwner {
  public:
    virtual ~SharedFileOwner() = default;
    /// Takes over what others have stored, but for what was changed here since the last save.
    virtual void takeOverStored(Archive& stored) = 0;
    /// May come several times before a save ends.
    virtual void store(Archive& archive) = 0;
    /// What was stored last is in the file, or the reason why it isn't.
    virtual void onSaveEnded(const std::exception_ptr& failure) = 0;
};

/// A small XML file in which all instances of the program keep what they remember. The main thread merges
/// that, and needn't wait for the disk.
class SharedFile final : public GuardedObject {
  public:
    explicit SharedFile(SharedFileOwner& owner) : owner(owner) {}

    /// Has a worker replace the file, unless it holds the same already. What changes meanwhile is saved after
    /// that.
    void saveSoon(const String& path);
    /// Returns when the file is saved. Throws what keeps it from that.
    void save(const String& path);
    /// The owner's values alone.
    std::string toText() const;

  private:
    struct Outcome {
        std::string stored; // what the file holds now
        bool isDone = false;
        std::exception_ptr failure{};
    };

    // Without a file, there is an empty content.
    static std::string read(const String& path);
    static Outcome replace(const String& path, const std::string& content,
                           const std::optional<std::string>& expected);
    std::string mergedWith(const std::string& stored) const;
    void start();
    void adopt(unsigned number);

    SharedFileOwner& owner;
    String path;
    std::optional<std::string> known; // what the file held when it was looked at
    bool isWantedAgain = false;
    unsigned lastNumber = 0;
    std::future<Outcome> running; // its end waits for the worker
};

} // namespace quor
