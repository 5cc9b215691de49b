#pragma once

#include <array>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

/// What a program is started with.
struct ProgramStart {
    /// The first one names the program; without a folder in it, the program is searched on the user's path.
    std::vector<std::string> arguments;
    /// Empty for the folder of this process.
    std::filesystem::path folder;
    /// Changes to this process's environment; an empty value removes the variable.
    std::map<std::string, std::string> environment;
};

/// Starts a program that lives on without this process. Throws a `std::system_error` when it can't be
/// started.
void launchDetached(const ProgramStart& start);

/// A program whose output this process reads. It reads nothing: its input is empty.
class ChildProcess {
  public:
    enum class Output { Standard, Error };
    /// Gets each piece of output as it comes.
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
    /// Whoever destroys a running one ends it first and waits for that.
    ~ChildProcess();

    int id() const { return child; }
    /// Returns once the program has ended and all that it had written is received, also when programs that it
    /// left behind could still write. One thread calls this, once.
    End wait(const Receiver& receiver);
    /// Asks the program to close. Any thread may call this and `kill`, also when the program has ended.
    void requestClose() const;
    void kill() const;

  private:
    bool receive(size_t pipe, const Receiver& receiver);

    int child = -1;
    int handle = -1; ///< stands for the child alone, whoever gets its number later
    std::array<int, 2> pipes = {-1, -1};
};

} // namespace platform
