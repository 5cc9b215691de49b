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
    Closed = 7,     ///< ended after it was asked to
    Terminated = 8, ///< ended by `terminate`
    Crashed = 9,    ///< ended by a signal that nobody here sent
    Ended = 10,
};

/// A child program, its output and its end. It belongs to one thread, which hears of everything there when it
/// is the UI thread; any other asks with `pollExit`. A child that still runs ends with this object.
class Process : public GuardedObject {
  public:
    enum class Notify { OnUiThread, WhenPolled };

    explicit Process(Notify notify = Notify::OnUiThread) : notify(notify) {}
    ~Process() override;

    /// The exit code, or 128 and the number of the signal that ended the child. Emitted once for each start.
    const Signal<int, ProcessStatus> finished;
    /// There is output to read. Emitted again for what comes after it was read.
    const Signal<> outputReady;
    const Signal<> errorOutputReady;

    /// What is set here holds for the next start.
    void setMergeErrorOutput() { mergesErrors = true; }
    void setWorkingFolder(const String& folder) { workingFolder = folder; }
    /// An empty value removes the variable. Throws an Exception for what can be no variable.
    void setEnvironmentVariable(const String& name, const String& value);

    /// Takes the program and its arguments. Throws an Exception while a child runs, and a SystemException
    /// when the program can't be started.
    void start(const StringList& arguments);
    /// Takes all output that has arrived.
    std::string readOutput() { return take(platform::ChildProcess::Output::Standard); }
    std::string readErrorOutput() { return take(platform::ChildProcess::Output::Error); }

    /// Asks the child to close; `terminate` doesn't ask.
    void requestClose();
    void terminate();
    /// Waits a moment for the child; once it has ended, `finished` is emitted. Returns whether it has.
    bool pollExit();

    ProcessStatus status() const { return currentStatus; }
    bool isRunning() const;
    /// The system's number of the child; 0 unless it runs.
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

/// The words of a command line. Blanks separate them, except between quotes, where two quotes stand for one.
StringList splitCommandLine(const String& commandLine);

} // namespace quor
