#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "exchange/xml/stored_rest.h"
#include "exchange/xml/transfer_steps.h"
#include "framework/base/guarded_object.h"
#include "framework/base/rc_object.h"
#include "framework/base/transfer_log.h"
#include "framework/services/file_version.h"
#include "graphics/bitmaps/image_files.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_undo_scope.h"

class Gauge;
class GaugeGroup;
class Graphic;
class Properties;
class ScreenPage;
class Setup;

namespace quor {
class Archive;
class ArchiveMemento;
} // namespace quor

/// The data of a trial: a document is written and read again, to find what its readable elements lack.
struct XmlRehearsal {
    std::map<const SetupItem*, uint32_t> numbers;    ///< the numbers of the items that were written
    std::map<uint32_t, quor::RCPtr<SetupItem>> made; ///< the items that were read, by the same numbers
    std::map<quor::String, EncodedPicture> pictures; ///< by their files' paths
    bool isOver = false;
};

/// Deletes the gauges' properties that reading has created.
void dropGaugeProperties(const Setup& setup, const TransferSteps& steps);

/// Reads or writes the sections of a display setup XML file. The archive is in the document's root element.
/// Parts of an item that its readable elements don't contain are written beside them as a StoredRest.
class SetupXmlSerializer {
  public:
    using Item = quor::RCPtr<SetupItem>;

    /// `rehearsal` is null for reading a real file. `steps` needs a step for each signal, channel and gauge.
    /// Reading a gauge takes two.
    SetupXmlSerializer(Setup& setup, quor::Archive& archive, TransferLog& messages, XmlRehearsal* rehearsal,
                       TransferSteps& steps);
    ~SetupXmlSerializer();

    /// Writes the setup. `defaults` is a new setup for the same display.
    void write(const Setup& defaults);
    /// Reads a file of this version into a new setup. Throws a quor::Exception if it can't continue.
    void read(const quor::FileVersion& savedBy);

  private:
    /// An element with the text or number of one value.
    struct Word {
        std::string_view element;
        uint16_t vid;
    };
    struct PendingRest {
        Item item;
        StoredRest rest;
    };
    struct PendingProperties {
        quor::String owner; ///< the object's name for messages
        bool isGroup;
        bool comesAgain; ///< true if the properties are applied again after the object's StoredRest
        std::function<Properties*()> properties;
        quor::RCPtr<quor::ArchiveMemento> place;
    };
    /// The number of items in one undo step. Smaller steps would take longer, as each step notifies all
    /// listeners of the setup.
    static constexpr size_t itemsInStep = 250;

    /// The names of all items of a kind, as searching the items themselves would take minutes.
    struct GroupNames {
        std::unordered_set<quor::String> names;
        uint32_t count = 0; ///< the number of items
    };
    struct PendingInput {
        Item owner;
        uint16_t number;
        quor::String name;
        bool mayBeSignal;
    };

    // setup_xml_serializer.cpp
    void exchangeWords(quor::Archive& place, SetupItem& item, std::span<const Word> words);
    /// Reads or writes the items of a type. Reading replaces the owner's items.
    void exchangeItems(const std::string& element, SetupItem& owner, uint16_t tid,
                       const std::function<void(const Item&)>& exchange);
    /// Reads or writes the item's rest. Returns true if the item has a rest. Set `hasProperties` for writing
    /// an item that also has properties.
    bool exchangeRest(const Item& item, const LeftOut& leftOut = {}, bool hasProperties = false);
    StoredRest restOf(const Item& item, const LeftOut& leftOut, bool hasProperties) const;
    void applyLibrarySensors();
    void applyRests();
    void writeSettings(const Setup& defaults);
    void readSettings();
    void writeGraphics();
    void readGraphics();
    /// Encodes a picture for the rehearsal. Pictures that can't be loaded are left out.
    void encode(const Graphic& graphic);
    std::optional<EncodedPicture> readPicture(const quor::String& name);
    void exchangeFonts();
    void exchangePresets();
    void exchangeLeds();
    void exchangeLogger();
    void exchangeSensorSupply();
    /// Runs `read`. If a text in the file isn't a valid value, adds the name to the error's message.
    void readAt(const quor::String& name, const std::function<void()>& read);
    /// Like `readAt`, but errors other than invalid values become warnings.
    void tellFailures(const quor::String& name, const std::function<void()>& read);
    void warn(const quor::String& text);

    // setup_xml_channels.cpp
    Item findNamed(SetupItem& parent, uint16_t tid, const quor::String& name);
    /// Adds the name of a new or renamed item to `groupNames`.
    void noteName(const SetupItem& item);
    Item findOrAppendNamed(SetupItem& parent, uint16_t tid, const quor::String& name);
    Item findOrAppendChannel(const quor::String& name);
    /// Returns false, and warns, if an element with this name was read before.
    bool isFirst(const Item& item, const quor::String& name);
    void writeCanPorts();
    void readCanPorts();
    void exchangePortSettings(uint32_t port);
    void exchangeSource(const Item& source);
    /// Writes the channels that are computed from the signals of a CAN port. If `port` is -1, writes all
    /// other channels.
    void writeChannels(int port);
    void readChannels();
    void exchangeChannel(const Item& channel);
    void exchangeSentSignals(const Item& message);
    /// Replaces a number that isn't below `count` by `usual`, and warns.
    void replaceUnknownNumber(SetupItem& item, std::string_view element, uint16_t vid, uint64_t count,
                              uint8_t usual);
    void replaceUnknownDataType(SetupItem& signal);
    void replaceUnknownNumbers(SetupItem& message);
    void restoreOwnScaling(SetupItem& channel);
    void keepUnits(const quor::FileVersion& savedBy);
    void writeSensor(const Item& channel);
    void readSensor(const Item& channel);
    void exchangeSensorContents(const Item& sensor, const Item& channel);
    Item exchangeSensorIdentity(Item sensor, const quor::String& usualName);
    void exchangeSharedSensors();
    void exchangeInputs(const Item& owner, bool onlyFiltered);
    void exchangeChannelName(std::string_view element, const Item& owner, uint16_t number);
    void resolveInputs(bool isLastTime);
    void pairCompanions();
    void completeMaths();
    void convertSentSignals();

    // setup_xml_pages.cpp
    void writePages();
    void readPages();
    void exchangePage(ScreenPage& page);
    void exchangeKeypadEvents(const Item& page);
    void tellUnknownEffect(const SetupItem& event);
    void exchangeEvents(const Item& page);
    void writeGauges(ScreenPage& page);
    void writeGauge(const Item& item, Gauge* gauge);
    void readGauges(ScreenPage& page, GaugeGroup* group, int depth);
    void readPlainGauge(const Item& page, uint16_t type);
    /// Reads or writes the properties of an object, and its rest. `properties` returns null once the object
    /// was deleted. Properties that were read are set by `applyPendingProperties`.
    void exchangeObject(const Item& item, const LeftOut& leftOut,
                        const std::function<Properties*()>& properties);
    void applyPendingProperties();
    void applyProperties(const std::vector<PendingProperties>& objects);
    void applyInSteps(std::span<const PendingProperties> objects);

    Setup& setup;
    quor::Archive& archive;
    TransferLog& messages;
    XmlRehearsal* const rehearsal;
    TransferSteps& steps;
    quor::String place; ///< the name of the item that is being read
    const quor::GuardedObject listener;

    std::map<std::pair<const SetupItem*, uint16_t>, GroupNames> groupNames;
    std::map<int, std::vector<Item>> channelsByPort;
    std::vector<Item> sharedSensors;
    std::map<const SetupItem*, bool> isSensorListed;
    std::vector<Item> readPlainGauges;
    std::optional<SetupUndoScope> pageStep; ///< set while the gauges of a page are read
    /// The items of named elements that were read.
    std::unordered_map<const SetupItem*, Item> itemsRead;
    bool isInCanPort = false; ///< true while the channels of a CAN port are read
    std::vector<PendingInput> pendingInputs;
    std::vector<PendingProperties> pendingProperties;
    std::vector<PendingProperties> editableProperties; ///< the properties of objects that also have a rest
    std::vector<PendingRest> pendingRests;
};
