#include "can/ports/can_ports_manager.h"

#include <sys/resource.h>

#include <csignal>
#include <random>

#include <gmock/gmock.h>

#include "can/can_setup.h"
#include "can/ports/port_fixtures.h"
#include "can/ports/protected_buses.h"
#include "framework/base/log.h"
#include "framework/models/settings.h"
#include "framework/services/temporary_files.h"
#include "setup/model/can_port_items.h"
#include "setup/panels/current_setup.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

using namespace quor;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// Starts with two ports, of which the first is bound to the adapter and closed. The manager is
// declared after the adapter and is therefore destroyed before it.
class ManagedPorts : public UiThread {
  protected:
    ManagedPorts() {
        ports.ensurePorts(2);
        ports.configure(0, StandInAdapter::settings(), adapter);
        settled();
    }
    // A test may end while the adapter is held. Releasing it here, before the members are
    // destroyed, keeps the manager from waiting for it in its own destructor.
    ~ManagedPorts() override { adapter->release(); }

    // The status is read again after the wait, so the caller gets the result of the request and
    // not a state from the middle of it.
    CanPortStatus settled(size_t index = 0) {
        EXPECT_TRUE(eventually([&] { return !ports.status(index).busy; }));
        return ports.status(index);
    }
    void open() {
        ports.open(0);
        ASSERT_TRUE(settled().open);
    }
    // The target is computed before the first delivery, as frames may be counted while the loop
    // still runs. The comparison is for equality, so nothing else may deliver to the port
    // meanwhile.
    void deliver(const CanFrame& frame, uint64_t count = 1) {
        const uint64_t expected = ports.status(0).framesReceived + count;
        while (count-- > 0) adapter->deliver(frame);
        ASSERT_TRUE(eventually([&] { return ports.status(0).framesReceived == expected; }));
    }
    std::string error(size_t index = 0) { return ports.status(index).lastError.toUtf8(); }

    const StandInAdapterPtr adapter = new StandInAdapter;
    CanPortsManager ports;
};

} // namespace

TEST_F(ManagedPorts, RecordAndCountBothDirections) {
    // A port that has an interface but isn't open refuses frames with a status, not an exception.
    EXPECT_EQ(ports.transmit(0, {}), CanStatus::NotInitialised);
    open();
    const CanFrame remote = frameOf(0x61234567, {0, 0});
    deliver(remote);
    EXPECT_EQ(ports.transmit(0, frameOf(5, {9})), CanStatus::Ok);
    // Ok only means that the frame was queued. The counter shows when the adapter has had it.
    ASSERT_TRUE(eventually([&] { return ports.status(0).framesTransmitted == 1; }));
    EXPECT_EQ(adapter->sent(), std::vector{frameOf(5, {9})});
    // Switching the capture off stops recording but not counting. The second remote frame is
    // awaited by its count, yet the capture holds just two records, one received and one sent.
    ports.setCaptureEnabled(0, false);
    deliver(remote);

    const qcap::Span records = ports.captureFile(0)->read(0, 10);
    ASSERT_EQ(records.size(), 2u);
    EXPECT_EQ(records[0].canId(), remote.id());
    EXPECT_EQ(records[1].head.kind, qcap::RecordKind::Sent);
    // Clearing resets the counters together with the records, and like other requests it has to be
    // awaited.
    ports.clearCapture(0);
    EXPECT_EQ(settled().framesReceived, 0u);
    EXPECT_EQ(ports.captureFile(0)->recordCount(), 0u);
    ports.close(0);
    EXPECT_FALSE(settled().open);
    EXPECT_FALSE(adapter->isOpen());
}

// Copying the scratch file while the port is still in use gives what a crash at that moment would
// leave. Once recording has stopped, the copy must reach the same record count as the live
// capture, although frames keep arriving.
TEST_F(ManagedPorts, LeaveNoFrameToACrashWhenABusyBusIsNoLongerRecorded) {
    open();
    std::atomic<bool> isOver = false;
    std::thread bus([&] {
        // The bus stays at most 1,000 frames ahead of the received count. It keeps the port busy
        // without filling memory when the port is slower.
        for (uint64_t sent = 0; !isOver;)
            if (sent < ports.status(0).framesReceived + 1000 && ++sent) adapter->deliver(frameOf(1));
    });
    EXPECT_TRUE(eventually([&] { return ports.status(0).framesReceived > 2000; }));
    ports.setCaptureEnabled(0, false);
    const TemporaryFolder folder;
    const std::filesystem::path copy = folder.path / "copy";
    // The copy is repeated until it matches, because the last records may reach the disk some time
    // after the request.
    EXPECT_TRUE(eventually([&] {
        for (const auto& file : std::filesystem::directory_iterator(temporaryFolder().toUtf8()))
            if (file.path().filename().string().starts_with("CAN1"))
                copy_file(file, copy, std::filesystem::copy_options::overwrite_existing);
        return qcap::File({qcap::FileOptions::Mode::Read, copy.string()}).recordCount() ==
               ports.captureFile(0)->recordCount();
    }));
    // The thread must be joined before it is destroyed, or the program terminates. That is why the
    // checks above are expectations, which let the test continue to this point.
    isOver = true;
    bus.join();
}

TEST_F(ManagedPorts, RefuseWhatCannotWork) {
    // The refused values lie just outside the limits: a nominal rate of 1 to 1,000,000, a data
    // rate of zero or from the nominal rate to 12,000,000, and sample points from 50 to below 100
    // percent. NaN is refused too.
    for (const CanBitTiming timing : {CanBitTiming{0, 0},
                                      {1'000'001, 0},
                                      {500'000, 250'000},
                                      {500'000, 12'000'001},
                                      {500'000, 0, 100},
                                      {500'000, 0, 49.9},
                                      {500'000, 0, 80, std::nan("")}})
        EXPECT_THAT(messageThrownBy([&] { ports.configure(1, {.timing = timing}); }),
                    StartsWith("CAN2 has invalid timing."));
    EXPECT_NO_THROW(ports.configure(1, {.timing = {1, 12'000'000, 50, 99.9}}));
    CanPortSettings same = StandInAdapter::settings();
    // Another name doesn't make another interface. The conflict is found by the channel, and the
    // message uses the name from the new settings.
    same.interface.name = "Other";
    EXPECT_THAT(messageThrownBy([&] { ports.configure(1, same); }),
                StartsWith("CAN2 and CAN1 select the same physical interface 'Other'."));
    EXPECT_THAT(messageThrownBy([&] { ports.open(1); }), StartsWith("CAN2 has no physical interface."));
    EXPECT_THAT(messageThrownBy([&] { ports.status(5); }),
                StartsWith("CAN port index 5 is invalid for 2 retained ports."));
    // A malformed frame is an error of the caller and throws, even on a closed port, where a valid
    // frame gets a status.
    EXPECT_THROW(ports.transmit(0, {.length = 9}), Exception);

    open();
    // A shutdown is final. It closes what is open, and from then on opening, configuring and
    // adding ports throw.
    ports.shutdown();
    EXPECT_FALSE(adapter->isOpen());
    EXPECT_THAT(messageThrownBy([&] { ports.open(0); }), HasSubstr("before opening it"));
    EXPECT_THAT(messageThrownBy([&] { ports.configure(1, {}); }), HasSubstr("before configuring it"));
    EXPECT_THAT(messageThrownBy([&] { ports.ensurePorts(3); }), HasSubstr("before adding ports"));
}

TEST_F(ManagedPorts, ShowWhyTheyHaveClosed) {
    // The adapter's answer is set before the request, since the opening may begin at once on
    // another thread.
    adapter->openAnswer = CanStatus::NotInitialised;
    ports.open(0);
    EXPECT_FALSE(settled().active);
    EXPECT_THAT(error(),
                StartsWith("CAN1: Cannot open CAN1 interface 'Stand-in' at 1000000 bit/s (error 67108864)."));
    adapter->openAnswer = CanStatus::Ok;
    // A successful opening clears the error of the failed one.
    open();
    EXPECT_EQ(error(), "");

    adapter->sendAnswer = CanStatus::TransmitBufferFull;
    // The call itself succeeds in queueing the frame. The adapter's refusal arrives later and
    // closes the port, so the test waits for the closing.
    ports.transmit(0, {});
    ASSERT_TRUE(eventually([&] { return !ports.status(0).open; }));
    EXPECT_THAT(error(), StartsWith("CAN1: CAN1 transmit failed (error 1)."));
    open();
    // An exception while closing doesn't leave the port open. It ends up closed, with the reason
    // as its error.
    adapter->closingThrows = true;
    ports.close(0);
    EXPECT_FALSE(settled().open);
    EXPECT_THAT(error(), StartsWith("CAN1 could not close its interface: stuck."));

    // VectorCan has no driver here, so no port object can be created. The PCan port below is
    // created but fails to open, and its own explanation ends the message.
    ports.configure(1, {.interface = {"Old", PortType::VectorCan, 0}});
    ports.open(1);
    settled(1);
    EXPECT_THAT(error(1), StartsWith("CAN2: CAN2 interface 'Old' is unavailable."));
    ports.configure(1, {.interface = {"Gone", PortType::PCan, 0x58}});
    ports.open(1);
    settled(1);
    EXPECT_THAT(error(1), testing::EndsWith("using the interface. The adapter is not connected."));
}

TEST_F(ManagedPorts, AFailureDropsOpeningsButNotANewConfiguration) {
    open();
    // With the adapter held, the configuration and the opening wait behind it. The bus-off is
    // therefore handled while both are still pending.
    adapter->hold();
    const StandInAdapterPtr next = new StandInAdapter;
    ports.configure(0, StandInAdapter::settings(1), next);
    ports.open(0);
    adapter->deliver({}, CanStatus::BusOff);
    adapter->release();
    EXPECT_FALSE(settled().active);
    EXPECT_THAT(error(), StartsWith("CAN1: CAN1 receive failed (error 16)."));
    // The pending opening was dropped, as nobody should find a failed port open again by itself.
    // The pending configuration survived, so the next explicit opening uses the new adapter.
    EXPECT_EQ(next->openings, 0);
    open();
    EXPECT_TRUE(next->isOpen());

    // Configuring an open port reopens it with the new timing and adapter, without a call to open.
    // The adapter used until then is closed.
    ports.configure(0, {.interface = StandInAdapter::settings().interface, .timing = {250'000, 0}}, adapter);
    EXPECT_EQ(settled().openedTiming.nominalBitRate, 250'000u);
    EXPECT_TRUE(adapter->isOpen() && !next->isOpen());
}

TEST_F(ManagedPorts, AFullQueueDropsAndIsLoggedOnce) {
    // Adds 1 for each log line that mentions the full queue. It refers to the caller's counter,
    // which must outlive the installed logger.
    struct Counter final : logging::LoggerPolicy {
        explicit Counter(int& lines) : lines(lines) {}
        void writeLine(const std::string& line) override { lines += line.find("queue is full") != line.npos; }
        void flush() override {}
        int& lines;
    };
    open();
    adapter->hold();
    int lines = 0;
    logging::Log::install(std::make_unique<Counter>(lines));
    // The queue takes 8,192 frames. Counts 8192 to 8194 are refused, which makes three dropped
    // frames but one log line. The extended flag is needed because the counts exceed 0x7FF.
    for (uint32_t count = 0; count < 8195; ++count)
        EXPECT_EQ(ports.transmit(0, frameOf(CanId::extendedFlag | count)),
                  count < 8192 ? CanStatus::Ok : CanStatus::TransmitQueueFull);
    // The logger must go before `lines` does.
    logging::Log::install(nullptr);
    EXPECT_EQ(lines, 1);
    EXPECT_EQ(ports.status(0).framesDropped, 3u);
    adapter->release();
    ASSERT_TRUE(eventually([&] { return ports.status(0).framesTransmitted == 8192; }));
    // Identifier 8191 comes last, so the refused frames displaced none of those already queued.
    EXPECT_EQ(adapter->sent().back().identifier, 8191u);
}

TEST_F(ManagedPorts, FramesThatTheAdapterHasLostAreCountedAndThePortGoesOn) {
    open();
    // A status can combine several flags. This one reports a loss without a frame, and the next
    // brings a frame and a loss together: two frames received and two losses counted, with no
    // error for the port.
    adapter->deliver({}, CanStatus::Overrun | CanStatus::NothingReceived);
    adapter->deliver(frameOf(1), CanStatus::Overrun | CanStatus::ReceiveQueueOverrun);
    adapter->deliver(frameOf(2));
    ASSERT_TRUE(eventually([&] { return ports.status(0).framesReceived == 2; }));
    EXPECT_EQ(ports.status(0).framesDropped, 2u);
    EXPECT_TRUE(ports.status(0).open);
    EXPECT_EQ(error(), "");
}

TEST_F(ManagedPorts, AFullDiskIsThePortsErrorUntilTheCaptureIsCleared) {
    open();
    rlimit before = {};
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit is lowered. Without privileges a process can't raise its hard limit
    // again.
    const rlimit small = {qcap::blockSize, before.rlim_max};
    // The default action of this signal would end the process. When it is ignored, a write beyond
    // the limit simply fails, much as on a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    // These frames carry 384,000 bytes of data, written while the limit applies. All of them are
    // still counted, so a stopped capture doesn't stop the port.
    deliver(frameOf(1, ByteList(64)), 6000);
    // The limit holds for the whole process and is lifted before anything else is checked.
    setrlimit(RLIMIT_FSIZE, &before);
    ports.close(0);
    // Reopening clears a failed opening's error, but not this one, because the capture remains
    // incomplete until it is cleared.
    open();
    EXPECT_THAT(error(), StartsWith("CAN1 capture has stopped."));
    ports.clearCapture(0);
    EXPECT_EQ(settled().lastError, "");
}

TEST_F(ManagedPorts, ASimulationChecksAllPortsBeforeItTouchesOne) {
    CanPortSettings following = StandInAdapter::settings();
    following.followSimulator = true;
    ports.configure(0, following, adapter);
    ports.configure(1, StandInAdapter::settings(1), new StandInAdapter);
    const std::vector<CanBitTiming> timings = {{500'000, 0}, {2'000'000, 0}};
    using enum DisplayPortKind;
    EXPECT_THAT(messageThrownBy([&] { ports.simulationStarted(timings, {Physical}); }),
                StartsWith("CAN simulation has 2 bitrates but 1 port types."));
    // Without port kinds both buses count as physical, and 2,000,000 exceeds the limit for CAN2.
    // CAN1 would have been acceptable, yet the next check finds it untouched.
    EXPECT_THAT(
        messageThrownBy([&] { ports.simulationStarted(timings); }),
        StartsWith("The display setup has unsupported CAN2 timing (2000000 bit/s nominal, 0 bit/s data)."));
    EXPECT_FALSE(settled().active || ports.canPlay(0));

    // As a virtual port CAN2 needs no adapter timing, so the same rates are accepted. CAN1 follows
    // the simulator and opens without a request, at 500,000.
    ports.simulationStarted(timings, {Physical, Virtual});
    EXPECT_TRUE(settled().open);
    EXPECT_EQ(settled().openedTiming, timings[0]);
    EXPECT_FALSE(ports.canPlay(1));
    ports.simulationStopped();
    // The simulation opened this port, so its end closes it. A later manual opening goes back to
    // the port's own timing.
    EXPECT_FALSE(settled().open);
    open();
    EXPECT_EQ(settled().openedTiming, following.timing);
}

TEST_F(ManagedPorts, TheSimulatedDisplayGetsTheBusInBatches) {
    open();
    // This frame precedes the simulation and must not reach the simulated display.
    deliver(frameOf(1));
    ports.simulationStarted({{250'000, 0}});
    EXPECT_EQ(settled().openedTiming.nominalBitRate, 250'000u);
    // The error frame isn't forwarded either. If it were, it would take one place in the queue of
    // 8,192, and 3 frames instead of 8,194 - 8,192 = 2 would be dropped.
    deliver(frameOf(CanId::errorFlag));
    deliver(frameOf(2), 8194);
    EXPECT_EQ(ports.status(0).framesDropped, 2u);
    EXPECT_THAT(error(), HasSubstr("disable simulator RX forwarding"));
    // One call takes at most 256 frames, the oldest first.
    EXPECT_EQ(ports.takeSimulatorFrames(0), std::vector(256, frameOf(2)));

    CanPortSettings deaf = StandInAdapter::settings();
    deaf.rx = false;
    ports.configure(0, deaf, adapter);
    EXPECT_EQ(settled().openedTiming.nominalBitRate, 250'000u); // the rate of the simulated display's bus
    deliver(frameOf(3));
    // After the batch above, 7,936 frames were left. Switching the forwarding off discards them
    // and keeps new frames out.
    EXPECT_TRUE(ports.takeSimulatorFrames(0).empty());
    // The user had opened this port before the simulation began, so it stays open when the
    // simulation ends.
    ports.simulationStopped();
    EXPECT_TRUE(settled().open);
}

TEST_F(ManagedPorts, PlayedFramesReachWhoeverIsThere) {
    const CanPortPtr playback = ports.createPlaybackPort(0);
    // Neither an open port nor a simulated display is there to take the frame. A playback port
    // reports this by throwing, which stops the player.
    EXPECT_THAT(messageThrownBy([&] { playback->transmit({}); }),
                testing::ContainsRegex("^CAN1 ASC playback stopped .error 67108864.*has no destination"));
    ports.simulationStarted({{1'000'000, 0}});
    playback->transmit(frameOf(1));
    open();
    playback->transmit(frameOf(2));
    // The display gets both frames, but the adapter only the second, because its port was closed
    // when the first was played.
    EXPECT_EQ(ports.takeSimulatorFrames(0), (std::vector{frameOf(1), frameOf(2)}));
    EXPECT_TRUE(eventually([&] { return adapter->sent() == std::vector{frameOf(2)}; }));

    ports.close(0);
    settled();
    // Only the display is left, and nobody takes its frames. The queue was emptied above, so
    // exactly 8,192 fit and the next one throws.
    for (int count = 0; count < 8192; ++count) playback->transmit({});
    EXPECT_THAT(messageThrownBy([&] { playback->transmit({}); }), HasSubstr("(error 64)"));
}

TEST_F(ManagedPorts, APlaybackTellsWhyItsPortHasFailed) {
    const CanPortPtr playback = ports.createPlaybackPort(0);
    open();
    adapter->sendAnswer = CanStatus::TransmitBufferFull;
    playback->transmit({});
    ASSERT_TRUE(eventually([&] { return !ports.status(0).open; }));
    // After a failure the playback passes on the port's own error. An explicit close clears it,
    // and the general message returns.
    EXPECT_THAT(messageThrownBy([&] { playback->transmit({}); }),
                HasSubstr("CAN1 transmit failed (error 1)."));
    ports.close(0);
    settled();
    EXPECT_THAT(messageThrownBy([&] { playback->transmit({}); }), HasSubstr("has no destination"));
}

TEST_F(ManagedPorts, AProtectedBusClosesItsPortWhichKeepsItsSettings) {
    CanSetup car;
    const ProtectedBusWatcher watcher(ports);
    CurrentSetup::instance().set(car.setup);
    // The setup has three buses, so setting it adds a port to the two of the fixture.
    EXPECT_EQ(ports.portCount(), 3u);
    open();
    adapter->hold();
    const StandInAdapterPtr next = new StandInAdapter;
    // This change is still waiting for the held adapter when the bus becomes protected, so the
    // block has to overtake pending work.
    ports.configure(0, StandInAdapter::settings(1), next);

    car.addSignal("Boost");
    const auto equipment = getCanPortItem(*car.setup, 0);
    car.edit([&] {
        equipment->itemAt(TID_SOURCE, equipment->itemCount(TID_SOURCE) - 1)
            ->insertValueT<uint16_t>(VID_PROTECTED_CANCODE, 5);
    });
    // The frame arrives after the protection but before the port has closed. It must not appear in
    // the capture.
    adapter->deliver(frameOf(5));
    adapter->release();
    const CanPortStatus status = settled();
    EXPECT_TRUE(status.blocked && !status.open && !status.active && !ports.status(1).blocked);
    EXPECT_EQ(ports.captureFile(0)->recordCount(), 0u);
    EXPECT_THAT(error(), StartsWith("CAN1 physical access is blocked"));
    EXPECT_EQ(messageThrownBy([&] { ports.open(0); }), error());
    EXPECT_EQ(ports.transmit(0, {}), CanStatus::IllegalOperation);
    EXPECT_EQ(next->openings, 0);

    // Without a setup no bus is protected. The block and its error go, and the configuration that
    // was pending is still there for the next opening.
    CurrentSetup::instance().set(nullptr);
    EXPECT_EQ(error(), "");
    open();
    EXPECT_TRUE(next->isOpen());
    CurrentSetup::instance().set(car.setup);
    EXPECT_FALSE(settled().open);
    // The current setup is shared by the whole program and must not outlast this test's setup.
    CurrentSetup::instance().set(nullptr);
}

TEST_F(ManagedPorts, SettingsComeBackAndRefusedOnesCostOnlyTheirInterface) {
    Settings store;
    store.setSaveEnabled(false);
    CanPortsManager fresh;
    // An empty store isn't an error: it gives two ports with default settings.
    fresh.loadSettings(store);
    EXPECT_EQ(fresh.portCount(), 2u);
    EXPECT_EQ(fresh.portSettings(1), CanPortSettings());

    const CanPortSettings unusual{{"Car", PortType::CanOverUdp, 0, "car", 1, 2},
                                  {500'000, 2'000'000, 80, 75.5},
                                  false,
                                  false,
                                  false,
                                  true,
                                  false};
    ports.ensurePorts(4);
    ports.configure(1, unusual);
    ports.saveSettings(store);
    EXPECT_EQ(store.getValue("CanPorts/1/dataSample", {}).toDouble(), 75.5);
    // Three edits to the stored values: an invalid rate for CAN1, an interface for CAN3 that CAN2
    // already has, and a valid rate for CAN4.
    store.setValue("CanPorts/0/nominal", "0");
    store.setValue("CanPorts/2/interface", unusual.interface.identifier());
    store.setValue("CanPorts/3/nominal", "125000");

    CanPortsManager later;
    later.loadSettings(store);
    // Invalid timing brings the port back to its defaults, interface included. In a conflict the
    // earlier port keeps the interface and the later one loses it. Neither mistake stops the ports
    // after it from loading.
    EXPECT_EQ(later.portSettings(0), CanPortSettings());
    EXPECT_THAT(later.status(0).lastError.toUtf8(), StartsWith("CAN1 has invalid timing."));
    EXPECT_EQ(later.portSettings(1), unusual);
    EXPECT_TRUE(later.portSettings(2).interface.isNone());
    EXPECT_THAT(later.status(2).lastError.toUtf8(), StartsWith("CAN3 and CAN2 select the same"));
    EXPECT_EQ(later.portSettings(3).timing.nominalBitRate, 125'000u);
}

TEST_F(ManagedPorts, ScriptsBindThemByNameOrIdentifier) {
    // CAN over UDP is listed on every machine and opens without a host, so the test needs no
    // adapter.
    const CanPortID udp{"CAN over UDP", PortType::CanOverUdp, 0};
    for (const String& text : {udp.name, String(udp.identifier())}) {
        bindCanPortInterface(1, text, {.tx = false}, ports);
        EXPECT_TRUE(settled(1).open);
        // The interface found for the text is put into the settings that were passed in, and the
        // result is also stored in the application's settings.
        EXPECT_EQ(ports.portSettings(1), (CanPortSettings{.interface = udp, .tx = false}));
        EXPECT_EQ(appSettings().getValue("CanPorts/1/interface", {}).toString(), udp.identifier());
        EXPECT_THAT(messageThrownBy([&] { bindCanPortInterface(1, "Radio", {}, ports); }),
                    StartsWith("CAN2 interface 'Radio' was not found."));
        // An empty text removes the binding and closes the port. The second round, with the
        // identifier, therefore starts unbound again.
        bindCanPortInterface(1, "", {}, ports);
        EXPECT_FALSE(settled(1).open);
    }
}

TEST_F(ManagedPorts, EightThreadsWorkWhileAdaptersFail) {
    const auto work = [&](unsigned seed) {
        // Each thread repeats its own sequence of calls on every run. Only the way the threads
        // interleave differs.
        std::mt19937 random(seed);
        for (int step = 0; step < 1500; ++step) {
            const size_t index = random() % 2;
            try {
                switch (random() % 12) {
                    case 0: {
                        const StandInAdapterPtr shaky = new StandInAdapter;
                        if (random() % 4 == 0) shaky->openAnswer = CanStatus::NotInitialised;
                        if (random() % 4 == 0) shaky->sendAnswer = CanStatus::BusOff;
                        shaky->closingThrows = random() % 4 == 0;
                        // The frame, and sometimes a failure, is waiting before the port opens, so
                        // it strikes immediately after the opening.
                        shaky->deliver(frameOf(1));
                        if (random() % 4 == 0) shaky->deliver({}, CanStatus::HardwareMissing);
                        // Three channels for two ports make both ask for the same one now and
                        // then, which the manager has to refuse.
                        ports.configure(index, StandInAdapter::settings(int(random() % 3)), shaky);
                        break;
                    }
                    case 1:
                    case 2:
                        ports.open(index);
                        break;
                    case 3:
                        ports.close(index);
                        break;
                    case 4:
                        random() % 2 ? ports.simulationStarted({{}, {}, {}}) : ports.simulationStopped();
                        break;
                    case 5:
                        ports.takeSimulatorFrames(index);
                        break;
                    case 6:
                        // Clearing is rare, so that the reads usually find records.
                        step % 50 == 0 ? ports.clearCapture(index)
                                       : void(ports.captureFile(index)->read(0, 256));
                        break;
                    case 7:
                        ports.createPlaybackPort(index)->transmit({});
                        break;
                    case 8:
                        eventually([&] { return !ports.status(index).busy; });
                        break;
                    default:
                        ports.transmit(index, {});
                }
            } catch (const Exception&) {
                // The manager may refuse some of the random calls.
            }
        }
    };
    {
        // The threads are joined at the end of this block, so the checks below see a manager that
        // nobody else is calling.
        std::vector<std::jthread> threads;
        for (unsigned seed = 0; seed < 8; ++seed) threads.emplace_back(work, seed);
    }
    EXPECT_FALSE(ports.portSettings(0).interface.isSameChannel(ports.portSettings(1).interface));
    // Channel 7 is outside the random range of 0 to 2 and can't conflict with the other port. A
    // healthy adapter then shows that the manager still works.
    ports.configure(0, StandInAdapter::settings(7), adapter);
    settled();
    open();
    deliver(frameOf(1));
}
