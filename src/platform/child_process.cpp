#include "platform/child_process.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>
#include <cerrno>
#include <csignal>
#include <system_error>
#include <thread>

namespace platform {

namespace {

void expectNone(int error, const char* call) {
    if (error != 0) throw std::system_error(error, std::generic_category(), call);
}

/// What the new process does before it runs the program.
class SpawnActions {
  public:
    SpawnActions() { expectNone(posix_spawn_file_actions_init(&actions), "posix_spawn_file_actions_init"); }
    ~SpawnActions() { posix_spawn_file_actions_destroy(&actions); }

    void open(int descriptor, const char* path, int flags) {
        posix_spawn_file_actions_addopen(&actions, descriptor, path, flags, 0);
    }
    void duplicate(int from, int to) { posix_spawn_file_actions_adddup2(&actions, from, to); }
    void enter(const std::filesystem::path& folder) {
        if (!folder.empty()) posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    }

    posix_spawn_file_actions_t actions;
};

/// Gives the program the usual signal handling, even if this process ignores signals.
class SpawnAttributes {
  public:
    explicit SpawnAttributes(short flags) {
        expectNone(posix_spawnattr_init(&attributes), "posix_spawnattr_init");
        sigset_t none, usual;
        sigemptyset(&none);
        sigemptyset(&usual);
        for (const int signal : {SIGPIPE, SIGXFSZ, SIGCHLD, SIGTERM, SIGINT}) sigaddset(&usual, signal);
        posix_spawnattr_setsigmask(&attributes, &none);
        posix_spawnattr_setsigdefault(&attributes, &usual);
        posix_spawnattr_setflags(&attributes, short(flags | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF));
    }
    ~SpawnAttributes() { posix_spawnattr_destroy(&attributes); }

    posix_spawnattr_t attributes;
};

std::vector<std::string> environmentWith(const std::map<std::string, std::string>& changes) {
    std::vector<std::string> variables;
    for (char** variable = environ; *variable; ++variable) {
        const std::string text = *variable;
        if (!changes.contains(text.substr(0, text.find('=')))) variables.push_back(text);
    }
    for (const auto& [name, value] : changes)
        if (!value.empty()) variables.push_back(name + "=" + value);
    return variables;
}

std::vector<char*> pointersTo(std::vector<std::string>& texts) {
    std::vector<char*> pointers;
    for (std::string& text : texts) pointers.push_back(text.data());
    pointers.push_back(nullptr);
    return pointers;
}

int spawn(const ProgramStart& start, const SpawnActions& actions, short flags) {
    auto arguments = start.arguments;
    auto environment = environmentWith(start.environment);
    const SpawnAttributes attributes(flags);
    int child = -1;
    expectNone(posix_spawnp(&child, arguments.at(0).c_str(), &actions.actions, &attributes.attributes,
                            pointersTo(arguments).data(), pointersTo(environment).data()),
               arguments[0].c_str());
    return child;
}

int waitFor(int child) {
    int status = 0;
    while (waitpid(child, &status, 0) < 0 && errno == EINTR) {
    }
    return status;
}

void closeAll(std::initializer_list<int> descriptors) {
    for (const int descriptor : descriptors)
        if (descriptor >= 0) close(descriptor);
}

} // namespace

void launchDetached(const ProgramStart& start) {
    SpawnActions actions;
    actions.open(STDIN_FILENO, "/dev/null", O_RDONLY);
    actions.enter(start.folder);
    const int child = spawn(start, actions, POSIX_SPAWN_SETSID);
    // An ended child stays in the system's list of processes until somebody waits for it.
    std::thread([child] { waitFor(child); }).detach();
}

ChildProcess::ChildProcess(const ProgramStart& start, bool mergesErrors) {
    std::array<std::array<int, 2>, 2> ends = {{{-1, -1}, {-1, -1}}};
    const auto closeEnds = [&] { closeAll({ends[0][0], ends[0][1], ends[1][0], ends[1][1]}); };
    try {
        for (auto& pipe : ends) expectNone(pipe2(pipe.data(), O_CLOEXEC) == 0 ? 0 : errno, "pipe2");
        SpawnActions actions;
        actions.open(STDIN_FILENO, "/dev/null", O_RDONLY);
        actions.duplicate(ends[0][1], STDOUT_FILENO);
        actions.duplicate(ends[mergesErrors ? 0 : 1][1], STDERR_FILENO);
        actions.enter(start.folder);
        child = spawn(start, actions, 0);
    } catch (...) {
        closeEnds();
        throw;
    }
    handle = int(syscall(SYS_pidfd_open, child, 0));
    for (size_t pipe = 0; pipe < pipes.size(); ++pipe) {
        close(ends[pipe][1]);
        pipes[pipe] = ends[pipe][0];
        fcntl(pipes[pipe], F_SETFL, O_NONBLOCK);
    }
}

ChildProcess::~ChildProcess() {
    closeAll({handle, pipes[0], pipes[1]});
}

/// Passes all available output to the receiver. Returns false if no more can come.
bool ChildProcess::receive(size_t pipe, const Receiver& receiver) {
    char piece[1 << 16];
    while (true) {
        const ssize_t count = read(pipes[pipe], piece, sizeof piece);
        if (count > 0) {
            receiver(Output(pipe), {piece, size_t(count)});
        } else if (count == 0 || errno != EINTR) {
            return count < 0 && errno == EAGAIN;
        }
    }
}

ChildProcess::End ChildProcess::wait(const Receiver& receiver) {
    std::array<pollfd, 3> awaited = {{{pipes[0], POLLIN, 0}, {pipes[1], POLLIN, 0}, {handle, POLLIN, 0}}};
    while (handle >= 0 && awaited[2].revents == 0) {
        if (poll(awaited.data(), awaited.size(), -1) < 0) continue;
        for (size_t pipe = 0; pipe < pipes.size(); ++pipe)
            if (awaited[pipe].revents != 0 && !receive(pipe, receiver)) awaited[pipe].fd = -1;
    }
    const int status = waitFor(child);
    for (size_t pipe = 0; pipe < pipes.size(); ++pipe) receive(pipe, receiver);
    return WIFSIGNALED(status) ? End{0, WTERMSIG(status)} : End{WEXITSTATUS(status), 0};
}

void ChildProcess::requestClose() const {
    syscall(SYS_pidfd_send_signal, handle, SIGTERM, nullptr, 0);
}

void ChildProcess::kill() const {
    syscall(SYS_pidfd_send_signal, handle, SIGKILL, nullptr, 0);
}

} // namespace platform
