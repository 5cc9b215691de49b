#pragma once

#include <exception>
#include <future>
#include <optional>
#include <string>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

namespace quor {

class Archive;

/// Owns the values that a SharedFile stores. All functions are called on the main thread.
class SharedFileOwner {
  public:
    virtual ~SharedFileOwner() = default;
    /// Reads what other instances have stored. Values that were changed here since the last save stay.
    virtual void takeOverStored(Archive& stored) = 0;
    virtual void store(Archive& archive) = 0;
    /// Called when a save by `saveSoon` has ended. `failure` is null if the file has the values that `store`
    /// wrote last.
    virtual void onSaveEnded(const std::exception_ptr& failure) = 0;
};

/// A small XML file in which all instances of the program keep common values.
class SharedFile final : public GuardedObject {
  public:
    explicit SharedFile(SharedFileOwner& owner) : owner(owner) {}

    /// Saves the values on a worker thread.
    void saveSoon(const String& path);
    /// Saves the file and waits for that. Throws if it can't be saved.
    void save(const String& path);
    /// Returns the owner's values as a text for the file.
    std::string toText() const;

  private:
    struct Outcome {
        std::string stored; // what the file holds
        bool isDone = false;
        std::exception_ptr failure{};
    };

    // Returns an empty text if there is no file.
    static std::string read(const String& path);
    static Outcome replace(const String& path, const std::string& content,
                           const std::optional<std::string>& expected);
    std::string mergedWith(const std::string& stored) const;
    void start();
    void adopt(unsigned number);

    SharedFileOwner& owner;
    String path;
    // The file's content when it was last read or written.
    std::optional<std::string> known;
    bool isWantedAgain = false;
    unsigned lastNumber = 0;
    std::future<Outcome> running; // its destructor waits for the worker
};

} // namespace quor
