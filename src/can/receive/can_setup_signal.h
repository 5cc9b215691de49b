#pragma once

#include "can/receive/can_signal_multiplexing.h"
#include "can/receive/can_signal_obdii.h"
#include "can/receive/can_signal_place.h"
#include "can/receive/can_signal_scaling.h"
#include "can/receive/can_signal_timing.h"
#include "setup/model/unique_name.h"

class Channel;

/// A channel whose value the display reads from some bits of a CAN frame. This class gives access to the
/// channel's item, and to the item of its source, which has the layout. The channel's sensor scales the
/// value.
///
/// Each change is an undo step, or a part of the open one. Changes also update what the signals of a message
/// share: the rate, and the place of the multiplexor. Setters ignore `isReadOnly`: editors have to check it.
///
/// Without valid items, getters return defaults, and setters do nothing.
class CanSetupSignal : public CanSignalItems {
  public:
    CanSetupSignal() = default;
    /// Takes the item of a channel, or a source alone.
    explicit CanSetupSignal(const Item& channelItem) : CanSignalItems(channelItem) {}
    explicit CanSetupSignal(const Channel& member);

    // Each of these functions makes a signal in one undo step, or throws a quor::Exception and changes
    // nothing. The signal has the identifier and the layout of `like`, or else default ones.

    /// On port 0, the names are "CAN1.1", "CAN1.2" and so on.
    static CanSetupSignal createOnPort(Setup& setup, const CanSetupSignal& like, uint32_t port);
    static CanSetupSignal create(Setup& setup, const CanSetupSignal& like, uint32_t port,
                                 const NamePattern& names);
    /// Makes a signal that the program itself needs, even on a protected port. The name must be free.
    static CanSetupSignal createNamed(Setup& setup, uint32_t port, const quor::String& name);
    /// Does the same on the port of the index.
    static CanSetupSignal createNamed(CanSourceIndex& index, const quor::String& name);
    /// Returns the same signal, which then uses the index to find the other signals of its message.
    CanSetupSignal with(CanSourceIndex& portIndex) const;

    /// Removes the channel. Also removes the source, unless it is still needed.
    void erase() const;

    // Name and protection

    /// Renames the signal. Throws a quor::Exception if the name can't be used.
    void setName(const quor::String& newName) const;
    quor::String comment() const;
    void setComment(const quor::String& text) const;
    /// Returns the comment. If there is none, or if it is secret, returns the name.
    quor::String toolTip() const;

    bool isPredefined() const;
    void setPredefined() const;
    /// True if a model package protects the signal. Pages don't list it then.
    bool isProtected() const;
    /// True if the user may not change anything of the signal.
    bool isReadOnly() const { return isPredefined() || isProtected(); }
    /// True if the identifier and the layout are secret. They are neither shown nor exported then.
    bool hidesLayout() const;
    /// True if the signal has a place in a frame that users may know.
    bool hasLayout() const;
    /// True if some of the signal's bits lie beyond the frame.
    bool exceedsFrame() const;
    /// True if the signal wrongly uses an identifier that is reserved for the display's own channels.
    bool isReservedId() const;

    // The frame

    /// Moves the signal to another message, and gives it the rate of that message.
    void setCanId(quor::CanId id) const;
    /// Changes this signal alone.
    void setCanFd(bool isFd) const;
    void setMessageCanFd(bool isFd) const;

    // All other properties

    CanSignalPlace place() const { return CanSignalPlace(*this); }
    CanSignalMultiplexing multiplexing() const { return CanSignalMultiplexing(*this); }
    CanSignalScaling scaling() const { return CanSignalScaling(*this); }
    CanSignalTiming timing() const { return CanSignalTiming(*this); }
    CanSignalObdii obdii() const { return CanSignalObdii(*this); }

  private:
    static CanSetupSignal addItems(Setup& setup, uint32_t port, const quor::String& name,
                                   const quor::String& sourceName);
    void takeLayoutOf(const CanSetupSignal& like) const;
    /// Returns the first other signal of the message; empty if there is none.
    CanSetupSignal firstSibling() const;
};
