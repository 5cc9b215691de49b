#pragma once

#include "can/receive/can_signal_multiplexing.h"
#include "can/receive/can_signal_obdii.h"
#include "can/receive/can_signal_place.h"
#include "can/receive/can_signal_scaling.h"
#include "can/receive/can_signal_timing.h"
#include "setup/model/unique_name.h"

class Channel;

/// A channel whose value the display reads from some bits of a CAN frame. It is a view of the channel's item
/// and of the source below the port, which holds the layout; the channel's sensor scales the value.
///
/// Each edit is an undo step, or a part of the one that is open. Edits keep up what the signals of one
/// message share: the rate, and the place of the multiplexor. They don't ask `isReadOnly`; editors do.
///
/// A signal of nothing, or of removed items, is empty: it answers defaults and takes no edits.
class CanSetupSignal : public CanSignalItems {
  public:
    CanSetupSignal() = default;
    /// Of a channel's item. A source alone makes a signal without scaling, under the source's name.
    explicit CanSetupSignal(const Item& channelItem) : CanSignalItems(channelItem) {}
    explicit CanSetupSignal(const Channel& member);

    // Each makes a signal in one step, or throws a quor::Exception and leaves nothing. It has 16 unsigned
    // big-endian bits at the start of the frame 0x400, unless it takes identifier and layout from a template.

    /// Named "CAN1.1", "CAN1.2" and so on.
    static CanSetupSignal createOnPort(Setup& setup, const CanSetupSignal& like, uint32_t port);
    static CanSetupSignal create(Setup& setup, const CanSetupSignal& like, uint32_t port,
                                 const NamePattern& names);
    /// For the program's own use, also on a protected port. The name must be free.
    static CanSetupSignal createNamed(Setup& setup, uint32_t port, const quor::String& name);
    /// The new signal has the index.
    static CanSetupSignal createNamed(CanSourceIndex& index, const quor::String& name);
    /// The same signal, which finds the others of its message in an index of its port while that lives.
    CanSetupSignal with(CanSourceIndex& portIndex) const;

    /// Removes the channel, and the source unless others read it.
    void erase() const;

    // What it is called, and who may change it

    /// Tells the user why a name can't be had, and changes nothing then.
    void setName(const quor::String& newName) const;
    quor::String comment() const;
    void setComment(const quor::String& text) const;
    /// The comment, unless there is none or it is secret: then the name.
    quor::String toolTip() const;

    bool isPredefined() const;
    void setPredefined() const;
    /// Whether a model package protects it. Pages don't list it then.
    bool isProtected() const;
    /// Whether the user may edit nothing of it.
    bool isReadOnly() const { return isPredefined() || isProtected(); }
    /// Whether identifier and layout are secret: they are neither shown nor exported.
    bool hidesLayout() const;
    /// Whether it has a place in a frame that users may know. The values of a data set have none.
    bool hasLayout() const;
    /// Whether some of its bits lie in no frame.
    bool exceedsFrame() const;
    /// Whether it has an identifier that only the display's own channels may receive.
    bool isReservedId() const;

    // Its frame

    /// It takes the rate of the message that it joins.
    void setCanId(quor::CanId id) const;
    /// This signal alone. An offset that a classic frame lacks becomes 63.
    void setCanFd(bool isFd) const;
    void setMessageCanFd(bool isFd) const;

    // Its other sides

    CanSignalPlace place() const { return CanSignalPlace(*this); }
    CanSignalMultiplexing multiplexing() const { return CanSignalMultiplexing(*this); }
    CanSignalScaling scaling() const { return CanSignalScaling(*this); }
    CanSignalTiming timing() const { return CanSignalTiming(*this); }
    CanSignalObdii obdii() const { return CanSignalObdii(*this); }

  private:
    static CanSetupSignal addItems(Setup& setup, uint32_t port, const quor::String& name,
                                   const quor::String& sourceName);
    void takeLayoutOf(const CanSetupSignal& like) const;
    /// The first other signal of its message; empty when there is none.
    CanSetupSignal firstSibling() const;
};
