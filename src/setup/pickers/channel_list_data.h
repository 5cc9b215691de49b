#pragma once

#include <vector>

#include <wx/dataobj.h>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

class Channel;
class Setup;

/// Names of channels that are copied or dragged: in a format of their own, and as a text with a line for
/// each. Any text is taken as names that stand between tabs, commas and line ends.
class NameListClipboardData : public wxDataObjectComposite {
  public:
    NameListClipboardData() : NameListClipboardData(nullptr) {}

    /// How other programs know the names' own format.
    static wxDataFormat nameListFormat();

    const std::vector<quor::String>& names() const { return nameList; }
    void setNames(std::vector<quor::String> newNames);

    /// Refuses damaged data, and keeps the names then.
    bool SetData(const wxDataFormat& format, size_t size, const void* bytes) override;

  protected:
    /// With data that tell more than names, and are preferred to them.
    explicit NameListClipboardData(wxDataObjectSimple* richerData);

  private:
    wxCustomDataObject* const binary;
    wxTextDataObject* const text;
    std::vector<quor::String> nameList;
};

/// Channels of a setup that are copied or dragged. What arrives is looked up in the setup; channels that it
/// lacks are left out.
class ChannelListCopyData final : public NameListClipboardData {
  public:
    explicit ChannelListCopyData(Setup& setup) : ChannelListCopyData(setup, new wxCustomDataObject) {}

    static wxDataFormat channelListFormat();

    /// Without those that have been removed meanwhile.
    std::vector<Channel*> channels() const;
    void setChannels(const std::vector<Channel*>& newChannels);

    bool SetData(const wxDataFormat& format, size_t size, const void* bytes) override;

  private:
    ChannelListCopyData(Setup& setup, wxCustomDataObject* xml);
    void keep(const std::vector<Channel*>& newChannels);

    Setup& setup;
    wxCustomDataObject* const xml;
    std::vector<quor::GuardedPtr<Channel>> kept;
};
