#include "platform/can_interface.h"

#include <linux/can.h>
#include <linux/can/error.h>
#include <linux/can/netlink.h>
#include <linux/can/raw.h>
#include <linux/rtnetlink.h>
#include <net/if.h>
#include <net/if_arp.h>
#include <sys/socket.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <string_view>
#include <thread>

#include "platform/device_tree.h"
#include "platform/system_error.h"

namespace platform {

namespace {

// Requests to the kernel and its answers consist of nested attributes.

template <class Value>
std::string kernelBytes(const Value& value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

/// Reads a value from bytes. Missing bytes count as 0.
template <class Value>
Value kernelValue(std::string_view bytes) {
    Value value = {};
    if (!bytes.empty()) std::memcpy(&value, bytes.data(), std::min(sizeof value, bytes.size()));
    return value;
}

std::string linkAttribute(int type, const std::string& content) {
    std::string bytes = kernelBytes(rtattr{std::uint16_t(RTA_LENGTH(content.size())), std::uint16_t(type)});
    bytes += content;
    bytes.resize(RTA_ALIGN(bytes.size()));
    return bytes;
}

std::map<int, std::string_view> linkAttributes(std::string_view bytes) {
    std::map<int, std::string_view> attributes;
    while (bytes.size() >= sizeof(rtattr)) {
        const auto head = kernelValue<rtattr>(bytes);
        if (head.rta_len < sizeof head) break;
        attributes[head.rta_type & NLA_TYPE_MASK] = bytes.substr(sizeof head, head.rta_len - sizeof head);
        bytes.remove_prefix(std::min<std::size_t>(RTA_ALIGN(head.rta_len), bytes.size()));
    }
    return attributes;
}

/// Sends a request to the kernel, and returns the contents of all answers.
std::vector<std::string> askKernel(int type, int flags, const std::string& content) {
    const Descriptor kernel(socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC, NETLINK_ROUTE));
    const std::string request =
        kernelBytes(nlmsghdr{std::uint32_t(NLMSG_LENGTH(content.size())), std::uint16_t(type),
                             std::uint16_t(NLM_F_REQUEST | flags), 1, 0}) +
        content;
    if (send(kernel.get(), request.data(), request.size(), 0) < 0) throwSystemError();

    std::vector<std::string> answers;
    std::vector<char> buffer(0x10000);
    for (;;) {
        const ssize_t size = recv(kernel.get(), buffer.data(), buffer.size(), 0);
        if (size < 0 && errno == EINTR) continue;
        if (size < 0) throwSystemError();
        for (std::string_view rest(buffer.data(), std::size_t(size)); rest.size() >= sizeof(nlmsghdr);) {
            const auto head = kernelValue<nlmsghdr>(rest);
            if (head.nlmsg_len < sizeof head) throwSystemError(EPROTO);
            const std::string_view answer = rest.substr(sizeof head, head.nlmsg_len - sizeof head);
            if (head.nlmsg_type == NLMSG_DONE || head.nlmsg_type == NLMSG_ERROR) {
                if (kernelValue<int>(answer) < 0) throwSystemError(-kernelValue<int>(answer));
                return answers;
            }
            answers.emplace_back(answer);
            rest.remove_prefix(std::min<std::size_t>(NLMSG_ALIGN(head.nlmsg_len), rest.size()));
        }
    }
}

void setLinkUp(const CanInterface& interface, bool isUp) {
    ifinfomsg link = {};
    link.ifi_index = interface.index;
    link.ifi_change = IFF_UP;
    link.ifi_flags = isUp ? IFF_UP : 0;
    askKernel(RTM_NEWLINK, NLM_F_ACK, kernelBytes(link));
}

void setCanAttributes(const CanInterface& interface, const std::string& attributes) {
    ifinfomsg link = {};
    link.ifi_index = interface.index;
    const std::string info = linkAttribute(IFLA_INFO_KIND, "can") + linkAttribute(IFLA_INFO_DATA, attributes);
    askKernel(RTM_NEWLINK, NLM_F_ACK, kernelBytes(link) + linkAttribute(IFLA_LINKINFO, info));
}

std::string timingAttribute(int type, const CanPhase& phase, std::uint32_t clock) {
    can_bittiming timing = {};
    if (phase.segments && clock != 0) {
        timing.tq = std::uint32_t(std::lround(phase.segments->prescaler * 1e9 / clock));
        timing.phase_seg1 = phase.segments->beforeSample;
        timing.phase_seg2 = phase.segments->afterSample;
        timing.sjw = std::min(phase.segments->jumpWidth, timing.phase_seg1);
    } else {
        timing.bitrate = phase.bitRate;
        timing.sample_point = std::uint32_t(std::lround(phase.samplePoint * 10));
    }
    return linkAttribute(type, kernelBytes(timing));
}

CanPhase phaseOfAttribute(std::string_view bytes) {
    const auto timing = kernelValue<can_bittiming>(bytes);
    return {timing.bitrate, timing.sample_point / 10.0};
}

CanBusState busStateOfAttribute(std::string_view bytes) {
    switch (kernelValue<std::uint32_t>(bytes)) {
        case CAN_STATE_ERROR_ACTIVE:
            return CanBusState::Active;
        case CAN_STATE_ERROR_WARNING:
            return CanBusState::Warning;
        case CAN_STATE_ERROR_PASSIVE:
            return CanBusState::Passive;
        case CAN_STATE_BUS_OFF:
            return CanBusState::BusOff;
        default:
            return CanBusState::Stopped;
    }
}

std::string textOfAttribute(std::string_view bytes) {
    return std::string(bytes.substr(0, bytes.find('\0')));
}

std::optional<CanInterface> canInterfaceOfLink(std::string_view description) {
    const auto link = kernelValue<ifinfomsg>(description);
    if (link.ifi_type != ARPHRD_CAN || description.size() < sizeof link) return std::nullopt;
    auto attributes = linkAttributes(description.substr(sizeof link));
    auto info = linkAttributes(attributes[IFLA_LINKINFO]);
    auto can = linkAttributes(info[IFLA_INFO_DATA]);

    CanInterface found{textOfAttribute(attributes[IFLA_IFNAME])};
    const auto device = std::filesystem::path(deviceTreeRoot) / "class/net" / found.name / "device";
    found.driver = driverNameAt(device);
    found.product = usbIdentityAt(device).value_or(UsbIdentity()).product;
    found.index = link.ifi_index;
    found.isVirtual = textOfAttribute(info[IFLA_INFO_KIND]) == "vcan";
    found.isUp = (link.ifi_flags & IFF_UP) != 0;
    found.supportsFd = can.contains(IFLA_CAN_DATA_BITTIMING_CONST);
    found.clock = kernelValue<can_clock>(can[IFLA_CAN_CLOCK]).freq;
    found.rates.nominal = phaseOfAttribute(can[IFLA_CAN_BITTIMING]);
    if (kernelValue<can_ctrlmode>(can[IFLA_CAN_CTRLMODE]).flags & CAN_CTRLMODE_FD)
        found.rates.data = phaseOfAttribute(can[IFLA_CAN_DATA_BITTIMING]);
    found.restartDelay = kernelValue<std::uint32_t>(can[IFLA_CAN_RESTART_MS]);
    found.state = busStateOfAttribute(can[IFLA_CAN_STATE]);
    return found;
}

CanMessage::Error errorOfKernelFrame(const canfd_frame& frame) {
    if (frame.can_id & CAN_ERR_BUSOFF) return CanMessage::Error::BusOff;
    const int controller = frame.can_id & CAN_ERR_CRTL ? frame.data[1] : 0;
    if (controller & (CAN_ERR_CRTL_RX_PASSIVE | CAN_ERR_CRTL_TX_PASSIVE)) return CanMessage::Error::Passive;
    return controller & CAN_ERR_CRTL_RX_OVERFLOW ? CanMessage::Error::Overrun : CanMessage::Error::Bus;
}

CanMessage messageOfKernelFrame(const canfd_frame& frame, bool isFd) {
    if (frame.can_id & CAN_ERR_FLAG) return {.error = errorOfKernelFrame(frame)};
    CanMessage message;
    message.isExtended = (frame.can_id & CAN_EFF_FLAG) != 0;
    message.identifier = frame.can_id & (message.isExtended ? CAN_EFF_MASK : CAN_SFF_MASK);
    message.isRemote = (frame.can_id & CAN_RTR_FLAG) != 0;
    message.isFd = isFd;
    message.switchesBitRate = isFd && (frame.flags & CANFD_BRS);
    message.length = std::min<std::uint8_t>(frame.len, isFd ? CANFD_MAX_DLEN : CAN_MAX_DLEN);
    std::copy_n(frame.data, message.length, message.data.begin());
    return message;
}

class KernelCanSocket final : public CanSocket {
  public:
    explicit KernelCanSocket(int index) {
        setOption(SOL_CAN_RAW, CAN_RAW_FD_FRAMES, 1);
        setOption(SOL_CAN_RAW, CAN_RAW_ERR_FILTER, CAN_ERR_MASK);
        setOption(SOL_SOCKET, SO_RCVBUF, 4 << 20);
        sockaddr_can address = {};
        address.can_family = AF_CAN;
        address.can_ifindex = index;
        if (bind(raw.get(), reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
            throwSystemError();
    }

    std::optional<CanMessage> receive(std::chrono::milliseconds timeout, const WakeEvent& wake) override {
        if (!PollSet({&raw, &wake}).poll(timeout)) return std::nullopt;
        wake.reset();
        // A classic frame has the layout of the first part of a CAN FD frame.
        canfd_frame frame = {};
        const ssize_t size = recv(raw.get(), &frame, sizeof frame, 0);
        if (size >= 0) return messageOfKernelFrame(frame, size == CANFD_MTU);
        if (errno != EAGAIN && errno != EINTR) throwSystemError();
        return std::nullopt;
    }

    bool send(const CanMessage& message, std::chrono::milliseconds timeout) override {
        canfd_frame frame = {};
        frame.can_id = message.identifier | (message.isExtended ? CAN_EFF_FLAG : 0) |
                       (message.isRemote ? CAN_RTR_FLAG : 0);
        frame.len = message.length;
        frame.flags = message.isFd && message.switchesBitRate ? CANFD_BRS : 0;
        std::ranges::copy(message.data, frame.data);

        const auto end = std::chrono::steady_clock::now() + timeout;
        while (::send(raw.get(), &frame, message.isFd ? CANFD_MTU : CAN_MTU, 0) < 0) {
            if (errno != ENOBUFS && errno != EAGAIN && errno != EINTR) throwSystemError();
            if (std::chrono::steady_clock::now() >= end) return false;
            // Tries again after a while, since there is no notification when the queue has room again.
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
        return true;
    }

  private:
    void setOption(int level, int name, unsigned value) {
        setsockopt(raw.get(), level, name, &value, sizeof value);
    }

    const Descriptor raw{socket(PF_CAN, SOCK_RAW | SOCK_CLOEXEC | SOCK_NONBLOCK, CAN_RAW)};
};

class KernelCanInterfaces final : public CanInterfaces {
  public:
    std::vector<CanInterface> list() override {
        std::vector<CanInterface> interfaces;
        for (const std::string& link : askKernel(RTM_GETLINK, NLM_F_DUMP, kernelBytes(ifinfomsg{})))
            if (auto interface = canInterfaceOfLink(link)) interfaces.push_back(std::move(*interface));
        std::ranges::sort(interfaces, isEarlierDeviceName, &CanInterface::name);
        return interfaces;
    }

    void setUp(const CanInterface& interface, bool isUp) override { setLinkUp(interface, isUp); }

    void configure(const CanInterface& interface, const CanRates& rates,
                   std::uint32_t restartDelay) override {
        std::string attributes = timingAttribute(IFLA_CAN_BITTIMING, rates.nominal, interface.clock);
        if (rates.data) attributes += timingAttribute(IFLA_CAN_DATA_BITTIMING, *rates.data, interface.clock);
        const can_ctrlmode mode = {CAN_CTRLMODE_FD, rates.data ? CAN_CTRLMODE_FD : 0u};
        if (interface.supportsFd) attributes += linkAttribute(IFLA_CAN_CTRLMODE, kernelBytes(mode));
        setCanAttributes(interface, attributes);
        try {
            setCanAttributes(interface, linkAttribute(IFLA_CAN_RESTART_MS, kernelBytes(restartDelay)));
        } catch (const std::system_error&) {
            // Some controllers can't restart by themselves. They can be used nevertheless.
        }
    }

    void restart(const CanInterface& interface) override {
        setCanAttributes(interface, linkAttribute(IFLA_CAN_RESTART, kernelBytes(std::uint32_t(1))));
    }

    std::unique_ptr<CanSocket> open(const CanInterface& interface) override {
        return std::make_unique<KernelCanSocket>(interface.index);
    }
};

} // namespace

CanInterfaces& CanInterfaces::system() {
    // The object is never destroyed, since some ports are closed only while the process ends.
    static auto* const kernel = new KernelCanInterfaces;
    return *kernel;
}

} // namespace platform
