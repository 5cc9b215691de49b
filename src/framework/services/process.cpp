#include "framework/services/process.h"

#include <chrono>
#include <condition_variable>
#include <system_error>

#include "framework/base/exception.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "platform/thread_name.h"

namespace quor {

using platform::ChildProcess;

namespace {

constexpr auto moment = std::chrono::milliseconds(200);
/// Added to the number of the signal that ended the child, as shells do.
constexpr int firstSignalCode = 128;

} // namespace

/// The data that the monitor thread and the owner's thread share.
struct Process::Shared {
    std::mutex lock;
    std::condition_variable ended;
    std::array<std::string, 2> outputs;
    std::optional<ChildProcess::End> end;
};

Process::~Process() {
    if (!monitor.joinable()) return;
    child->kill();
    monitor.join();
}

bool Process::isRunning() const {
    return currentStatus > ProcessStatus::NeverStarted && currentStatus < ProcessStatus::StartFailed;
}

void Process::setEnvironmentVariable(const String& name, const String& value) {
    const std::string key = name.toUtf8(), text = value.toUtf8();
    if (key.empty() || key.find_first_of(std::string_view("=\0", 2)) != std::string::npos ||
        text.find('\0') != std::string::npos)
        throw Exception(translate("Invalid child process environment variable"));
    environment[key] = text;
}

void Process::start(const StringList& arguments) {
    if (isRunning()) throw Exception(translate("Process already running"));
    platform::ProgramStart program{{}, toSystemPath(workingFolder), environment};
    for (const String& argument : arguments) program.arguments.push_back(toSystemPath(argument).native());
    currentStatus = ProcessStatus::Starting;
    try {
        child = std::make_unique<ChildProcess>(program, mergesErrors);
        shared = std::make_shared<Shared>();
        monitor = std::thread([this] { watch(); });
    } catch (const std::system_error& error) {
        currentStatus = ProcessStatus::StartFailed;
        const String name = arguments.empty() ? String() : arguments.front();
        throw SystemException(translate("Can't start \"%0\".").arg(name), error.code().value());
    }
    currentStatus = ProcessStatus::Running;
}

/// Collects the child's output on the monitor thread, until the child ends.
void Process::watch() {
    platform::setCurrentThreadName("process monitor");
    const GuardedPtr<Process> self = this;
    const auto tell = [&](auto step) {
        if (notify != Notify::OnUiThread) return;
        MessageDelegateServer::instance().post([self, step] {
            if (self) step(*self);
        });
    };
    const auto end = child->wait([&](ChildProcess::Output output, std::string_view piece) {
        const std::scoped_lock guard(shared->lock);
        std::string& text = shared->outputs[size_t(output)];
        if (text.empty()) {
            tell([output](Process& process) {
                const bool isStandard = output == ChildProcess::Output::Standard;
                (isStandard ? process.outputReady : process.errorOutputReady).emit();
            });
        }
        text += piece;
    });
    const std::scoped_lock guard(shared->lock);
    shared->end = end;
    shared->ended.notify_all();
    tell([ended = shared](Process& process) {
        if (process.shared == ended) process.handleExit();
    });
}

std::string Process::take(ChildProcess::Output output) {
    if (!shared) return {};
    const std::scoped_lock guard(shared->lock);
    return std::exchange(shared->outputs[size_t(output)], {});
}

void Process::requestClose() {
    if (!isRunning()) return;
    currentStatus = ProcessStatus::CloseRequested;
    child->requestClose();
}

void Process::terminate() {
    if (!isRunning()) return;
    currentStatus = ProcessStatus::TerminationRequested;
    child->kill();
}

bool Process::pollExit() {
    if (!isRunning()) return true;
    {
        std::unique_lock guard(shared->lock);
        if (!shared->ended.wait_for(guard, moment, [this] { return shared->end.has_value(); })) return false;
    }
    handleExit();
    return true;
}

void Process::handleExit() {
    if (!isRunning()) return;
    if (monitor.joinable()) monitor.join();
    const ChildProcess::End end = *shared->end;
    lastExitCode = end.signal ? firstSignalCode + end.signal : end.exitCode;
    if (currentStatus == ProcessStatus::TerminationRequested) {
        currentStatus = ProcessStatus::Terminated;
    } else if (currentStatus == ProcessStatus::CloseRequested) {
        currentStatus = ProcessStatus::Closed;
    } else {
        currentStatus = end.signal ? ProcessStatus::Crashed : ProcessStatus::Ended;
    }
    finished.emit(lastExitCode, currentStatus);
}

StringList splitCommandLine(const String& commandLine) {
    StringList words;
    String word;
    bool isQuoted = false, isWord = false;
    const std::wstring text = commandLine.ToStdWstring();
    for (size_t position = 0; position < text.size(); ++position) {
        const wchar_t character = text[position];
        if (character == L'"' && isQuoted && position + 1 < text.size() && text[position + 1] == L'"') {
            word += character;
            ++position;
        } else if (character == L'"') {
            isQuoted = !isQuoted;
            isWord = true;
        } else if (character == L' ' && !isQuoted) {
            if (isWord) words.push_back(std::exchange(word, {}));
            isWord = false;
        } else {
            word += character;
            isWord = true;
        }
    }
    if (isWord) words.push_back(word);
    return words;
}

} // namespace quor
