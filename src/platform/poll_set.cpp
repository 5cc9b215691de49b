/*
 * Wraps file descriptors and waits for input on several of them with `poll`. A `WakeEvent` is an
 * eventfd whose count stays above zero until `reset`, so a signal sent before the wait isn't lost.
 */
#include "platform/poll_set.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <climits>
#include <thread>

#include "platform/system_error.h"

namespace platform {

Descriptor::Descriptor(int answer) : number(answer) {
    if (answer < 0) throwSystemError();
}

Descriptor& Descriptor::operator=(Descriptor&& other) noexcept {
    std::swap(number, other.number);
    return *this;
}

Descriptor::~Descriptor() {
    if (number >= 0) close(number);
}

WakeEvent::WakeEvent() : Descriptor(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

void WakeEvent::signal() const {
    eventfd_write(get(), 1);
}

bool WakeEvent::reset() const {
    // Reading sets the count to zero, so three signals need one reset. At zero the read fails
    // instead of waiting.
    eventfd_t count = 0;
    return eventfd_read(get(), &count) == 0;
}

bool PollSet::poll(std::chrono::milliseconds timeout) const {
    std::vector<pollfd> asked;
    for (const Descriptor* source : sources) asked.push_back({source->get(), POLLIN | POLLPRI, 0});
    // A negative timeout becomes 0. Passed on, it would wait without limit.
    const int ready =
        ::poll(asked.data(), asked.size(), int(std::clamp<int64_t>(timeout.count(), 0, INT_MAX)));
    // Waits a little after a failure. Otherwise callers that poll in a loop would use the whole processor.
    if (ready < 0 && errno != EINTR) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return ready > 0;
}

} // namespace platform
