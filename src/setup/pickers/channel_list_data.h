#pragma once

#include <vector>

#include <wx/dataobj.h>

#include "framework/base/guarded_object.h"
#include "framework/base/string.h"

class Channel;
class Setup;

/// The names of channels that are copied or dragged. Other programs can exchange them as text.
class NameListClipboardData : public wxDataObjectComposite {
  public:
    NameListClipboardData() : NameListClipboardData(nullptr) {}

    /// Returns the binary format of the names, which some other programs know, too.
    static wxDataFormat nameListFormat();

    const std::vector<quor::String>& names() const { return nameList; }
    void setNames(std::vector<quor::String> newNames);

    /// Keeps the former names if the data are damaged.
    bool SetData(const wxDataFormat& format, size_t size, const void* bytes) override;

  protected:
    /// Adds data with more details. Receivers prefer them to the names.
    explicit NameListClipboardData(wxDataObjectSimple* richerData);

  private:
    wxCustomDataObject* const binary;
    wxTextDataObject* const text;
    std::vector<quor::String> nameList;
};

/// The channels of a setup that are copied or dragged. Pasted channels that the setup lacks are ignored.
class ChannelListCopyData final : public NameListClipboardData {
  public:
    explicit ChannelListCopyData(Setup& setup) : ChannelListCopyData(setup, new wxCustomDataObject) {}

    static wxDataFormat channelListFormat();

    /// Returns the channels without those that have been removed since.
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
