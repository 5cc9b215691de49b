#pragma once

#include <array>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string_list.h"
#include "platform/child_process.h"

namespace quor {

enum class ProcessStatus {
    NeverStarted = 0,
    Starting = 1,
    Running = 2,
    CloseRequested = 3,
    TerminationRequested = 4,
    StartFailed = 6,
    Closed = 7,     ///< ended after `requestClose`
    Terminated = 8, ///< ended by `terminate`
    Crashed = 9,    ///< ended by a signal from elsewhere
    Ended = 10,
};

/// A child program, which the destructor ends. Use it on the UI thread. For another thread, pass `WhenPolled`
/// and call `pollExit`: then only `finished` is emitted.
class Process : public GuardedObject {
  public:
    enum class Notify { OnUiThread, WhenPolled };

    explicit Process(Notify notify = Notify::OnUiThread) : notify(notify) {}
    ~Process() override;

    /// Emitted with the exit code when the child has ended.
    const Signal<int, ProcessStatus> finished;
    /// Emitted when output arrives, unless earlier output is still waiting to be read.
    const Signal<> outputReady;
    const Signal<> errorOutputReady;

    /// These settings apply from the next start on.
    void setMergeErrorOutput() { mergesErrors = true; }
    void setWorkingFolder(const String& folder) { workingFolder = folder; }
    /// An empty value removes the variable. Throws an Exception if the name or the value is invalid.
    void setEnvironmentVariable(const String& name, const String& value);

    /// Starts a program. The first argument is the program itself. Throws an Exception if that fails.
    void start(const StringList& arguments);
    /// Returns the output that has arrived since the last call.
    std::string readOutput() { return take(platform::ChildProcess::Output::Standard); }
    std::string readErrorOutput() { return take(platform::ChildProcess::Output::Error); }

    /// `requestClose` asks the child to end, `terminate` ends it at once.
    void requestClose();
    void terminate();
    /// Waits a moment for the child to end. Returns true if it has ended.
    bool pollExit();

    ProcessStatus status() const { return currentStatus; }
    bool isRunning() const;
    /// Returns the system's number of the child, or 0 if no child is running.
    int id() const { return isRunning() && child ? child->id() : 0; }
    int exitCode() const { return lastExitCode; }

  private:
    struct Shared;

    void watch();
    std::string take(platform::ChildProcess::Output output);
    void handleExit();

    const Notify notify;
    bool mergesErrors = false;
    String workingFolder;
    std::map<std::string, std::string> environment;
    ProcessStatus currentStatus = ProcessStatus::NeverStarted;
    int lastExitCode = 0;
    std::unique_ptr<platform::ChildProcess> child;
    std::shared_ptr<Shared> shared;
    std::thread monitor;
};

/// Splits a command line into words, at the blanks that aren't between quotes.
StringList splitCommandLine(const String& commandLine);

} // namespace quor
