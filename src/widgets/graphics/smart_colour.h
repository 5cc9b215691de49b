#pragma once

#include <wx/colour.h>
#include <wx/settings.h>

#include "framework/base/colour.h"
#include "framework/base/exception.h"
#include "framework/base/listener_list.h"

namespace qwx {

class IColourSource;

wxColour toWxColour(quor::ColourRgba colour);
quor::ColourRgba toColourRgba(const wxColour& colour);

/// Whoever draws with a colour that may change.
class IColourObserver {
  public:
    virtual ~IColourObserver() = default;
    virtual void colourChanged(IColourSource* source) = 0;
    /// The old source is going: whoever follows it follows the replacement from now on, which may be null.
    virtual void sourceReplaced(IColourSource* old, IColourSource* replacement) = 0;
};

/// Something that has a colour which others can follow. Colours and their sources belong to the UI thread.
class IColourSource {
  public:
    virtual ~IColourSource() = default;
    /// The newest observer is told first. Observers may come and go while they are told.
    virtual void addObserver(IColourObserver* observer) = 0;
    virtual void removeObserver(IColourObserver* observer) = 0;
    virtual quor::ColourRgba colour() const = 0;
    /// What the user reads.
    virtual quor::String name() const = 0;
    /// What is stored: `SmartColour::setFromText` reads it.
    virtual quor::String reference() const = 0;
    /// True for itself, and for every source from which it takes its colour.
    virtual bool dependsOn(const IColourSource* other) const = 0;
    /// What this source follows itself, or null.
    virtual IColourSource* source() const { return nullptr; }
};

/// The observers of a source.
class ObservedColour : public IColourSource {
  public:
    void addObserver(IColourObserver* observer) override { observers.add(observer); }
    void removeObserver(IColourObserver* observer) override { observers.remove(observer); }
    bool dependsOn(const IColourSource* other) const override { return other == this; }

  protected:
    void announceChange();
    void announceEnd(IColourSource* replacement);

  private:
    quor::ListenerList<IColourObserver, quor::ListenerOrder::NewestFirst> observers;
};

/// A colour or a gradient can't follow itself, directly or through others.
class CircularReferenceError : public quor::NonFatalException {
  public:
    using NonFatalException::NonFatalException;
};

/// A colour that may follow another: one of the desktop, a named one, a preference, a tint or any
/// SmartColour. It is a value that windows keep, and tells its observers when it changes.
///
/// A new colour is unset: opaque black, without name. Binding it to a source that follows it throws
/// CircularReferenceError and changes nothing.
class SmartColour final : public ObservedColour, private IColourObserver {
  public:
    SmartColour();
    SmartColour(const wxColour& colour);
    SmartColour(quor::ColourRgba colour);
    explicit SmartColour(wxSystemColour index);
    /// "#102030", "16,32,48" or a reference such as "Named/Red"; unset for all other texts.
    explicit SmartColour(const quor::String& text);
    explicit SmartColour(const char* text) : SmartColour(quor::String(text)) {}
    explicit SmartColour(IColourSource* source);
    SmartColour(const SmartColour& other);
    SmartColour& operator=(const SmartColour& other);
    ~SmartColour() override;

    /// Takes over source and colour of the other; the default stays.
    void assign(const SmartColour& other);
    /// Null makes the present colour a fixed one.
    void setSource(IColourSource* source);
    void setFixedValue(quor::ColourRgba colour);

    void setDefaultSource(IColourSource* source);
    void copyDefault(const SmartColour& other);
    void setCurrentAsDefault();
    /// Always tells the observers, also when the colour is the same.
    void resetToDefault();

    /// Reads a colour or a reference. False leaves the colour unset.
    bool setFromText(const quor::String& text);
    static SmartColour fromText(const quor::String& text);
    /// Both make the colour its own default, and leave it alone when the name is unknown. Text that begins
    /// with
    /// "#" is a colour, all other text one of the "Named" group.
    void setSystemColourByName(const quor::String& name);
    void setColourFromText(const quor::String& text);

    /// The same source; without sources, the same colour.
    bool operator==(const SmartColour& other) const;
    bool isUnset() const;
    operator wxColour() const { return toWxColour(value); }
    wxColour toWx() const { return toWxColour(value); }

    quor::ColourRgba colour() const override { return value; }
    quor::String name() const override;
    quor::String reference() const override;
    bool dependsOn(const IColourSource* other) const override;
    IColourSource* source() const override { return followed; }

  private:
    void colourChanged(IColourSource* source) override;
    void sourceReplaced(IColourSource* old, IColourSource* replacement) override;

    void follow(IColourSource* source, IColourSource* defaultSource);
    void refuseCircle(const IColourSource* source) const;
    void setValue(quor::ColourRgba colour);

    quor::ColourRgba value;
    IColourSource* followed = nullptr;
    quor::ColourRgba defaultValue;
    IColourSource* defaultFollowed = nullptr;
};

/// The themed colour of the desktop, as it is now.
wxColour systemColour(wxSystemColour index);
/// Follows both colours: the first where the share is 0, the second where it is 1.
SmartColour tintColour(IColourSource* first, IColourSource* second, double share);
/// The window's background with a share of the highlight colour in it.
SmartColour windowHighlightTint(double share);
/// A mixture of two colours of the desktop, as they are now.
wxColour blendSystemColours(wxSystemColour first, wxSystemColour second, double share);

} // namespace qwx
