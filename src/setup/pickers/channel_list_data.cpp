/*
 * Carries lists of channels through the clipboard or drag and drop, in several formats at once.
 * The base class offers the names in a binary format and as plain text, and the derived class adds
 * XML that also tells channels of the same name apart. Setting a list fills the formats, and
 * receiving one format decodes it and rewrites the others from the result. Data that can't be read
 * makes SetData() return false instead of throwing.
 */
#include "setup/pickers/channel_list_data.h"

#include <algorithm>

#include <wx/tokenzr.h>

#include "framework/serial/archive/archive_containers.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/serial/xml/archive_xml.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"

using quor::ArchiveMode;
using quor::String;

namespace {

// Must be raised when the binary layout changes, so that programs with a lower number ignore the
// names instead of misreading them.
constexpr int32_t nameListVersion = 0;

void setBytes(wxCustomDataObject& data, const std::string& bytes) {
    data.SetData(bytes.size(), bytes.data());
}

// ---- Names

std::string toBinary(std::vector<String> names) {
    quor::StdStringStream stream;
    quor::Archive archive(stream, ArchiveMode::Store);
    // The archive's serialize() serves both directions and takes variables it could write to,
    // hence this copy of the constant and the names passed by value.
    int32_t version = nameListVersion;
    archive.serialize(version).serialize(names);
    return stream.take();
}

/// Returns no names if a newer program has written them, as the format may have changed.
std::vector<String> readBinary(const void* bytes, size_t size) {
    quor::ConstMemRefStream stream(bytes, static_cast<int64_t>(size));
    quor::Archive archive(stream, ArchiveMode::Load);
    int32_t version = nameListVersion;
    std::vector<String> names;
    archive.serialize(version);
    if (version <= nameListVersion) archive.serialize(names);
    return names;
}

String toText(const std::vector<String>& names) {
    String text;
    for (const String& name : names) {
        // Puts breaks between names only: A and B become "A\r\nB", with none at the end.
        if (!text.empty()) text += "\r\n";
        text += name;
    }
    return text;
}

std::vector<String> readText(const wxString& text) {
    std::vector<String> names;
    // The mode skips empty tokens, and names left empty by trimming are dropped below. "A,
    // B\r\n\r\nC" gives A, B and C.
    for (wxString& name : wxStringTokenize(text, L"\t\r\n,", wxTOKEN_STRTOK)) {
        name.Trim(true).Trim(false);
        if (!name.empty()) names.emplace_back(name);
    }
    return names;
}

// ---- Channels

/// The entry of a channel in the XML.
struct ChannelEntry {
    String name;
    uint16_t tid = 0;
    bool isUnified = false;

    void serialize(quor::Archive& archive) {
        archive.serializeAttribute("name", name);
        // The tid is written only for channels that aren't unified, as unified ones are found by
        // name alone. When loading, it must be asked for in any case, because isUnified is read
        // after it and isn't known yet.
        if (archive.isLoading() || !isUnified) archive.serializeAttribute("tid", tid);
        archive.serializeAttribute("unified", isUnified);
    }
};

ChannelEntry entryOf(const Channel& channel) {
    return {channel.name(), channel.item()->getTid(),
            dynamic_cast<const UnifiedChannel*>(&channel) != nullptr};
}

Channel* findChannel(UnifiedChannelModel& channels, const ChannelEntry& entry) {
    if (entry.isUnified) return channels.findByName(entry.name);
    // Several setup channels can have the same name, so the tid decides. The first one that
    // matches both is taken.
    const std::span<SetupChannel* const> all = channels.master().findAllByName(entry.name);
    const auto found = std::ranges::find_if(
        all, [&](const SetupChannel* channel) { return channel->item()->getTid() == entry.tid; });
    return found == all.end() ? nullptr : *found;
}

std::string toXml(const std::vector<Channel*>& channels) {
    quor::StdStringStream stream;
    {
        // The inner block destroys the section, the list scope and the archive, in this order,
        // before the stream's content is taken.
        quor::ArchiveXml archive(stream, ArchiveMode::Store);
        const quor::ArchiveScope list("channel_list", archive);
        quor::ArchiveSection element("channel", archive);
        for (const Channel* const channel : channels) {
            element.next();
            entryOf(*channel).serialize(archive);
        }
    }
    return stream.take();
}

std::vector<Channel*> readXml(UnifiedChannelModel& model, const void* bytes, size_t size) {
    quor::ConstMemRefStream stream(bytes, static_cast<int64_t>(size));
    quor::ArchiveXml archive(stream, ArchiveMode::Load);
    const quor::ArchiveScope list("channel_list", archive);
    std::vector<Channel*> channels;
    for (quor::ArchiveSection element("channel", archive); element.next();) {
        ChannelEntry entry;
        entry.serialize(archive);
        // Entries without a counterpart in this setup are skipped, so the result can be shorter
        // than the list in the XML.
        if (Channel* const channel = findChannel(model, entry)) channels.push_back(channel);
    }
    return channels;
}

} // namespace

// ---- NameListClipboardData

wxDataFormat NameListClipboardData::nameListFormat() {
    // Sender and receiver must use the same name, so changing it ends the exchange with programs
    // that use the old one.
    return wxDataFormat(String("QuorTraceNameList"));
}

NameListClipboardData::NameListClipboardData(wxDataObjectSimple* richerData)
    : binary(new wxCustomDataObject(nameListFormat())), text(new wxTextDataObject) {
    // The composite takes ownership of the added objects, so the plain pointers to them are valid
    // as long as this object lives. The flag makes the richer format the preferred one.
    if (richerData) Add(richerData, true);
    Add(binary);
    Add(text);
    // Gives both formats the content of an empty list from the start.
    setNames({});
}

void NameListClipboardData::setNames(std::vector<String> newNames) {
    nameList = std::move(newNames);
    setBytes(*binary, toBinary(nameList));
    text->SetText(toText(nameList));
}

bool NameListClipboardData::SetData(const wxDataFormat& format, size_t size, const void* bytes) {
    if (format != nameListFormat()) {
        // The composite first stores the bytes in the object for their format. The text is then
        // read back from there, and setNames() writes it again in its own form, so a received
        // "A,B" is passed on as "A\r\nB".
        if (!wxDataObjectComposite::SetData(format, size, bytes)) return false;
        setNames(readText(text->GetText()));
        return true;
    }
    try {
        // Reading comes before any change, so data that can't be read leaves the previous names in
        // place.
        setNames(readBinary(bytes, size));
        return true;
    } catch (const quor::Exception&) {
        return false;
    }
}

// ---- ChannelListCopyData

wxDataFormat ChannelListCopyData::channelListFormat() {
    return wxDataFormat(String("{701A77D5-9905-4626-9EF5-C30B40226F0C}"));
}

// The comma expression sets the format before the base class adds the object to the composite,
// which the constructor's body would be too late for.
ChannelListCopyData::ChannelListCopyData(Setup& setup, wxCustomDataObject* xml)
    : NameListClipboardData((xml->SetFormat(channelListFormat()), xml)), setup(setup), xml(xml) {}

std::vector<Channel*> ChannelListCopyData::channels() const {
    // Entries that have become null are left out, so the result can be shorter than the list that
    // was set.
    std::vector<Channel*> alive;
    for (const auto& channel : kept)
        if (channel) alive.push_back(channel.get());
    return alive;
}

void ChannelListCopyData::setChannels(const std::vector<Channel*>& newChannels) {
    std::vector<String> names;
    for (const Channel* const channel : newChannels) names.push_back(channel->name());
    setNames(std::move(names));
    keep(newChannels);
}

void ChannelListCopyData::keep(const std::vector<Channel*>& newChannels) {
    kept.assign(newChannels.begin(), newChannels.end());
    setBytes(*xml, toXml(newChannels));
}

bool ChannelListCopyData::SetData(const wxDataFormat& format, size_t size, const void* bytes) {
    auto& model = setup.part<UnifiedChannelModel>();
    if (format != channelListFormat()) {
        if (!NameListClipboardData::SetData(format, size, bytes)) return false;
        std::vector<Channel*> found;
        for (const String& name : names())
            if (Channel* const channel = model.findByName(name)) found.push_back(channel);
        // Calls keep() and not setChannels(), which would replace the names too. If A and B are
        // received and only A exists here, names() still has both, while the XML holds A alone.
        keep(found);
        return true;
    }
    try {
        // Here the names are taken from the channels that were found, so an entry without a match
        // disappears from every format.
        setChannels(readXml(model, bytes, size));
        return true;
    } catch (const quor::Exception&) {
        return false;
    }
}
