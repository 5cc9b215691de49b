#pragma once

#include <array>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

/// Describes how to start a program.
struct ProgramStart {
    /// The program and its arguments. A program without a folder is searched for in the folders of the user's
    /// PATH.
    std::vector<std::string> arguments;
    /// The folder in which the program runs; empty for the folder of this process.
    std::filesystem::path folder;
    /// Variables that differ from this process's environment; an empty value removes the variable.
    std::map<std::string, std::string> environment;
};

/// Starts a program that keeps running when this process ends. Throws a `std::system_error` if it can't be
/// started.
void launchDetached(const ProgramStart& start);

/// A running program whose output this process reads. The program's own input is empty.
class ChildProcess {
  public:
    enum class Output { Standard, Error };
    /// Called for each piece of output as soon as it arrives.
    using Receiver = std::function<void(Output, std::string_view)>;

    /// How a program ended: its exit code, or the signal that ended it.
    struct End {
        int exitCode = 0;
        int signal = 0;
    };

    /// Throws a `std::system_error` when the program can't be started.
    ChildProcess(const ProgramStart& start, bool mergesErrors);
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;
    /// Doesn't end the program. If the program is still running, call `kill` and `wait` before.
    ~ChildProcess();

    int id() const { return child; }
    /// Waits until the program has ended, and passes all its output to the receiver. Call this only once.
    End wait(const Receiver& receiver);
    /// Asks the program to close. Any thread may call this and `kill`, even after the program has ended.
    void requestClose() const;
    void kill() const;

  private:
    bool receive(size_t pipe, const Receiver& receiver);

    int child = -1;
    int handle = -1; ///< identifies the child, even if its process id has been given to another process
    std::array<int, 2> pipes = {-1, -1};
};

} // namespace platform
