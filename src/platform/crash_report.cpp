#include "platform/crash_report.h"

#include <array>
#include <csignal>
#include <cstring>
#include <ctime>
#include <string>

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>
#include <unwind.h>

namespace platform {

namespace {

// Everything that the handler needs is made in advance, since nothing can be allocated after a crash.

/// A text in a buffer of a fixed size, with a NUL at its end.
template <size_t size>
class FixedText {
  public:
    void set(std::string_view text) {
        const size_t length = text.copy(characters.data(), size - 1);
        characters[length] = '\0';
    }
    const char* get() const { return characters.data(); }

  private:
    std::array<char, size> characters{};
};

FixedText<4096> reportPath;
FixedText<1024> reportHeading;
FixedText<4096> attachment;
std::array<char, 64 << 10> spareStack; // for a stack overflow

void write(int file, const char* text) {
    for (size_t rest = std::strlen(text); rest > 0;) {
        const ssize_t written = ::write(file, text, rest);
        if (written <= 0) return;
        text += written;
        rest -= size_t(written);
    }
}

void writeCalls(int file, [[maybe_unused]] ucontext_t& crashed) {
    const auto before = crashed.uc_mcontext;
#ifdef __x86_64__
    // A trace can't begin at a null pointer that was called. It begins at the return address on the stack.
    auto& registers = crashed.uc_mcontext.gregs;
    auto* place = reinterpret_cast<void*>(registers[REG_RIP]);
    if (!_Unwind_FindEnclosingFunction(static_cast<char*>(place) + 1)) {
        backtrace_symbols_fd(&place, 1, file);
        registers[REG_RIP] = *reinterpret_cast<const greg_t*>(registers[REG_RSP]);
        registers[REG_RSP] += sizeof(greg_t);
    }
#endif
    std::array<void*, 512> calls{}; // painting takes twenty calls for each level of nested windows
    backtrace_symbols_fd(calls.data(), backtrace(calls.data(), int(calls.size())), file);
    crashed.uc_mcontext = before; // for debuggers and core dumps
}

void onCrash(int signal, siginfo_t*, void* context) {
    const int file = open(reportPath.get(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (file >= 0) {
        write(file, reportHeading.get());
        write(file, "\nSignal: ");
        write(file, sigdescr_np(signal));
        write(file, "\nAttached: ");
        write(file, attachment.get());
        write(file, "\n\n");
        writeCalls(file, *static_cast<ucontext_t*>(context));
        close(file);
    }
    raise(signal); // the default handler is in place again, and runs after this one
}

} // namespace

void reportCrashes(const std::filesystem::path& folder, std::string_view heading) {
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    std::array<char, 32> time{};
    const std::time_t now = std::time(nullptr);
    std::strftime(time.data(), time.size(), "%Y%m%dT%H%M%S", std::gmtime(&now));
    const std::string name = std::string("crash-") + time.data() + "-" + std::to_string(getpid()) + ".txt";
    reportPath.set((folder / name).string());
    reportHeading.set(heading);

    // The first call of `backtrace` loads a library, which must not happen after a crash.
    std::array<void*, 1> call{};
    backtrace(call.data(), int(call.size()));

    stack_t stack{};
    stack.ss_sp = spareStack.data();
    stack.ss_size = spareStack.size();
    sigaltstack(&stack, nullptr);
    struct sigaction action{};
    action.sa_sigaction = onCrash;
    action.sa_flags = int(SA_RESETHAND | SA_ONSTACK | SA_SIGINFO);
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) sigaction(signal, &action, nullptr);
}

void attachToCrashReports(const std::filesystem::path& file) {
    attachment.set(file.string());
}

} // namespace platform
