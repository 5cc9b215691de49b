#include "support/damaged_input.h"

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <iterator>
#include <random>

#include <sys/time.h>
#include <unistd.h>

#include "framework/base/exception.h"

namespace {

/// Returns a random number below `end`. The standard's distributions would give other results with other
/// libraries.
size_t below(std::mt19937& random, size_t end) {
    return random() % end;
}

bool isOfWord(char character) {
    return (character >= '0' && character <= '9') || (character >= 'A' && character <= 'Z') ||
           (character >= 'a' && character <= 'z') || character == '_';
}

struct Token {
    size_t start;
    size_t size;
};

/// Returns a random kind of token: a word or a number, a line, a field of a binary format, or a single
/// character.
Token tokenAt(const std::string& input, size_t place, std::mt19937& random) {
    const size_t kind = below(random, 4);
    if (kind == 0) return {place, std::min(size_t(2) << below(random, 3), input.size() - place)};
    const auto belongs = [&](char character) { return kind == 1 ? character != '\n' : isOfWord(character); };
    if (!belongs(input[place])) return {place, 1};
    size_t start = place, end = place;
    while (start > 0 && belongs(input[start - 1])) --start;
    while (end < input.size() && belongs(input[end])) ++end;
    if (kind == 1 && end < input.size()) ++end;
    return {start, end - start};
}

/// Changes up to four bytes. Half of the time, all get the same extreme value, so that sizes and counts
/// become 0, -1 or billions.
void changeBytes(std::string& input, size_t place, std::mt19937& random) {
    constexpr char extremes[] = {'\0', '\x7f', '\x80', '\xff', '9', '-'};
    const bool isExtreme = below(random, 2) == 0;
    const char extreme = extremes[below(random, std::size(extremes))];
    const size_t end = std::min(place + 1 + below(random, 4), input.size());
    for (; place < end; ++place) input[place] = isExtreme ? extreme : static_cast<char>(random());
}

void damageOnce(std::string& input, std::mt19937& random) {
    // Damages headers more often: they decide about all the rest, and are a small part of a file.
    const size_t reach = below(random, 4) == 0 ? std::min<size_t>(input.size(), 64) : input.size();
    const size_t place = below(random, reach);
    const Token token = tokenAt(input, place, random);
    switch (below(random, 6)) {
        case 0:
            input.resize(place);
            break;
        case 1:
            input.insert(token.start, input.substr(token.start, token.size));
            break;
        case 2:
            input.erase(token.start, token.size);
            break;
        case 3: // some functions take this for the end of the text
            input.insert(place, 1, '\0');
            break;
        default:
            changeBytes(input, place, random);
    }
}

/// Prints the seed if the program crashes or hangs while this object exists.
class SeedWitness {
  public:
    explicit SeedWitness(unsigned seed) {
        size = std::snprintf(message, sizeof message, "The reader crashes or hangs at seed %u\n", seed);
        // The handler has a stack of its own, since a reader that nests too deeply leaves no room on the
        // normal one.
        static char room[1 << 16];
        const stack_t stack{.ss_sp = room, .ss_flags = 0, .ss_size = sizeof room};
        sigaltstack(&stack, &formerStack);
        struct sigaction action{};
        action.sa_handler = tell;
        action.sa_flags = SA_ONSTACK;
        for (const int signal : signals) sigaction(signal, &action, &formerActions[signal]);
        limitProcessorTime(10);
    }
    SeedWitness(const SeedWitness&) = delete;
    SeedWitness& operator=(const SeedWitness&) = delete;
    ~SeedWitness() {
        limitProcessorTime(0);
        for (const int signal : signals) sigaction(signal, &formerActions[signal], nullptr);
        sigaltstack(&formerStack, nullptr);
    }

  private:
    /// Limits the processor time. Unlike the time on the clock, this doesn't depend on how busy the machine
    /// is.
    static void limitProcessorTime(int seconds) {
        const itimerval limit{.it_interval = {}, .it_value = {.tv_sec = seconds, .tv_usec = 0}};
        setitimer(ITIMER_PROF, &limit, nullptr);
    }

    static void tell(int signal) {
        [[maybe_unused]] const auto written = write(STDERR_FILENO, message, size);
        sigaction(signal, &formerActions[signal], nullptr);
        // Other signals come again by themselves, with the address of the fault, so that a sanitizer can
        // report it.
        if (signal == SIGPROF) std::raise(signal);
    }

    static constexpr int signals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGPROF};
    static inline struct sigaction formerActions[NSIG];
    static inline char message[64];
    static inline int size;
    stack_t formerStack{};
};

} // namespace

std::string damaged(std::string_view input, unsigned seed) {
    std::mt19937 random(seed);
    std::string result(input);
    const size_t count = below(random, 2) == 0 ? 1 : 2 + below(random, 2);
    for (size_t done = 0; done < count && !result.empty(); ++done) damageOnce(result, random);
    return result;
}

testing::AssertionResult survivesDamage(std::string_view input,
                                        const std::function<void(const std::string& input)>& read,
                                        unsigned seeds) {
    try {
        read(std::string(input));
    } catch (const std::exception& error) {
        return testing::AssertionFailure() << "The sound input is refused: " << error.what();
    }
    for (unsigned seed = 0; seed < seeds; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        const SeedWitness witness(seed);
        try {
            read(damaged(input, seed));
        } catch (const quor::Exception&) {
            continue;
        } catch (const std::exception& error) {
            return testing::AssertionFailure()
                   << "No quor::Exception at seed " << seed << ": " << error.what();
        }
    }
    return testing::AssertionSuccess();
}
