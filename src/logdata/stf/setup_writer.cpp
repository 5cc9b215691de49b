/*
 * Writes the lists and options of a File back into the items of its session and saves that
 * session. Objects find their items by bookmarks, and one without an item is skipped. SetupWriter
 * first writes the fields and rates, collecting the sensor items and the records of the sources as
 * it goes, and then uses both collections to link the outputs. The options follow, since their
 * conditions refer to channels too. writeSetup() adds the notes, and saveAs() and copySetup()
 * build on it, while saveNotes() leaves the setup's lists and options unwritten.
 */
#include "logdata/stf/setup_writer.h"

#include <cmath>
#include <map>
#include <set>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "logdata/stf/file.h"
#include "logdata/stf/item_fields.h"
#include "logdata/stf/item_rates.h"
#include "logdata/stf/log_keys.h"
#include "setup/store/ids.h"
#include "setup/store/velmora_error.h"

using quor::RCPtr;
using quor::String;
using quor::translate;
using Velmora5::ItemHandle;

namespace qtr::stf {

namespace {

// Numbers of the references within one item, so that an output can hold a source, a sensor and a
// record side by side. Conditions use number 1 as well.
constexpr uint16_t sourceReference = 1, sensorReference = 65, recordReference = 70;

/// Writes a rate if it has changed. `Off` doesn't replace a stored rate that can't be read.
void changeRate(const SetupItemAdaptor& item, const LogRate& rate, const quor::Rational& baseUnit) {
    try {
        if (readRate(item, baseUnit) == rate) return;
    } catch (const std::exception&) {
        if (rate == LogRate()) return;
    }
    writeRate(item, rate, baseUnit);
}

// An empty target leaves a stored reference as it is, so clearing one takes a removeReference()
// call by the caller.
void changeReference(SetupItemAdaptor item, uint16_t number, const SetupItemAdaptor& target) {
    if (target && item.getReference(number) != target) item.createReference(number, VID_NAME, target);
}

/// True if the item already has this sensor. The sensor isn't written then, since the item may contain more
/// than the sensor does.
bool isStored(const LogSensorInfo& sensor, const SetupItemAdaptor& item) {
    LogSensorInfo stored;
    const bool isSensor = stored.load(item);
    // Stands before the first return, so that the bookmark of the temporary sensor is removed from
    // the log's session whether or not the item held a sensor.
    VM5_removeBookmark(VM5_getItemSession(item.storeItem()), stored.bookmark.number);
    if (!isSensor) return false;
    // Both sensors are saved by the same method into an empty session. What the log's item holds
    // beyond a sensor's own fields is thus missing on both sides and can't make them differ.
    const Velmora5::Session scratch;
    const SetupItemAdaptor present = Velmora5::appendItem(scratch.root(), TID_GROUP);
    const SetupItemAdaptor former = Velmora5::appendItem(scratch.root(), TID_GROUP);
    sensor.save(present);
    stored.save(former);
    // The first call compares the values of the two groups themselves, the second what lies below
    // them.
    return VM5_areValuesEqual(present.storeItem(), former.storeItem()) &&
           Velmora5::areSubtreesEqual(present.storeItem(), former.storeItem());
}

class SetupWriter {
  public:
    explicit SetupWriter(File& file) : file(file), log(file.makeLogItem()) {}

    void write() {
        // Must come before anything is written. If a new name breaks a reference, the target found
        // here no longer matches the stored reference, and changeReference() makes it anew.
        const std::vector<Link> inputs = findInputsOfComputedOutputs();
        ItemFields fields = ItemFields::writing(log);
        logFields(fields, file);
        for (const RCPtr<LogSensorInfo>& sensor : file.sensors) {
            const SetupItemAdaptor item = itemOf(sensor->bookmark.number);
            if (!item) continue;
            // Noted even if the sensor needn't be saved, because linkOutput() removes a reference
            // only if it leads to one of these items.
            sensorItems.insert(item.storeItem());
            if (!isStored(*sensor, item)) sensor->save(item);
        }
        // Changes the inputs in memory, so it has to run before writeSources() passes them to
        // sourceFields().
        if (isXq99Family(file.loggerType)) placeSettings();
        writeSources();
        for (const RCPtr<Output>& output : file.outputs)
            if (const auto item = itemOf(output->info->place.bookmark)) writeOutput(*output, item);
        for (const auto& channel : file.maths.channels)
            if (const auto item = itemOf(channel->place.bookmark)) {
                ItemFields channelFields = ItemFields::writing(item);
                mathsFields(channelFields, *channel);
            }
        // References contain the names of their targets, which have been written by now.
        for (const Link& input : inputs) changeReference(input.item, input.number, input.target);
        // A second pass, since the upstream channel of an output may be an output further down the
        // list, and `records` is filled by writeSources().
        for (const RCPtr<Output>& output : file.outputs)
            if (const auto item = itemOf(output->info->place.bookmark)) linkOutput(*output, item);
        file.canTransmit.save(log);
        writeOptions();
    }

  private:
    // A reference as it was before writing: the item that holds it, its number there and the item
    // it led to.
    struct Link {
        SetupItemAdaptor item;
        uint16_t number;
        SetupItemAdaptor target;
    };

    std::vector<Link> findInputsOfComputedOutputs() const {
        std::vector<Link> links;
        for (const RCPtr<Output>& output : file.outputs) {
            // linkOutput() passes over outputs with their own data, so these links are what keeps
            // their references up to date.
            if (!output->info->hasOwnData) continue;
            const SetupItemAdaptor item = itemOf(output->info->place.bookmark);
            for (const SetupItemAdaptor reference : item.childRange(TID_REFERENCE)) {
                const auto number = reference.getValueOr<uint16_t>(VID_RID, 0);
                // The target may be empty. changeReference() then does nothing.
                links.push_back({item, number, item.getReference(number)});
            }
        }
        return links;
    }

    SetupItemAdaptor itemOf(int32_t bookmark) const { return findBookmarked(file.session(), bookmark); }

    /// Puts the options `settingA` to `settingD` into the CAN codes of the inputs, where the XQ99 family
    /// stores them.
    void placeSettings() {
        const LoggerOptions& options = file.options;
        // The first setting fills the bits from 7 up and the second the lower seven. With settingA
        // = 3 and settingC = 5, type 4 gets 3 * 128 + 5 = 389.
        const std::pair<uint32_t, int32_t> settings[] = {
            {4, options.settingA << 7 | (options.settingC & 0x7F)},
            {5, options.settingB << 7 | (options.settingD & 0x7F)}};
        // The lowest four bits of the CAN code are kept, and the setting takes the twelve above
        // them. A code of 2 and a setting of 389 give 2 + 389 * 16 = 6226. A negative code counts
        // as 0. Since twelve bits are kept, only the lower five of settingA or settingB get
        // through.
        for (const RCPtr<Source>& source : file.sources)
            for (LoggerInput& input = source->info->input; const auto& [type, setting] : settings)
                if (const int32_t id = (std::max(input.canId, 0) & 0xF) | (setting & 0xFFF) << 4;
                    input.type == type && input.canId != id)
                    input.canId = id;
    }

    /// Returns the rate of each source: its own in a log with samples, otherwise that of its fastest output.
    std::map<const Source*, LogRate> findRates() const {
        std::map<const Source*, LogRate> rates;
        for (const RCPtr<Source>& source : file.sources)
            rates[source.get()] = file.hasData ? source->info->ownRate : LogRate();
        // Each source starts at Off here and is raised by its outputs: with outputs at 10 Hz and
        // 50 Hz it ends at 50 Hz. A source that no output uses stays Off and so gets no record. An
        // output without a source adds an entry for the null pointer, which writeSources() doesn't
        // look up.
        if (!file.hasData)
            for (const RCPtr<Output>& output : file.outputs)
                if (LogRate& rate = rates[output->source()]; output->source())
                    rate = faster(rate, output->info->ownRate);
        return rates;
    }

    void writeSources() {
        const std::map<const Source*, LogRate> rates = findRates();
        // If several records share a name, emplace() keeps the first. The others never get into
        // `records`, so deleteOtherRecords() removes them.
        std::map<String, SetupItemAdaptor> former;
        for (const SetupItemAdaptor record : log.childRange(TID_XQ99RECTAB))
            former.emplace(record.getString(VID_NAME), record);
        for (const RCPtr<Source>& source : file.sources) {
            SetupItemAdaptor item = itemOf(source->info->place.bookmark);
            // Without an item the source doesn't reach `records` either, so a record stored under
            // its name is deleted unless another source claims it.
            if (!item) continue;
            ItemFields fields = ItemFields::writing(item);
            sourceFields(fields, *source->info, file.loggerType);
            const LogRate rate = rates.at(source.get());
            if (!file.hasData) changeRate(item, rate, file.baseUnit);

            const String& name = source->info->name;
            // Samples are found by the name of their source, so they are renamed with it.
            if (SetupItemAdaptor data = itemOf(source->dataBookmark);
                data && data.getString(VID_NAME).CmpNoCase(name) != 0)
                data.setString(VID_NAME, name);
            const auto known = former.find(name);
            // In a log with samples, a record that exists already is kept even if the source's
            // rate is Off. Without samples, the rate alone decides.
            const bool isRecorded = rate.kind != LogRateKind::Off || (file.hasData && known != former.end());
            // Of several sources with the same name, the first that is recorded gets the record,
            // and the later ones share it.
            if (!isRecorded || records.contains(name)) continue;
            // A former record is used again rather than replaced, so that values which
            // recordFields() doesn't write survive.
            const SetupItemAdaptor record =
                known == former.end() ? log.appendItem(TID_XQ99RECTAB) : known->second;
            ItemFields recorded = ItemFields::writing(record);
            recordFields(recorded, *source);
            changeRate(record, rate, file.baseUnit);
            records.emplace(name, record);
        }
        // Has to wait for the end of the loop, since any source may still claim a former record
        // until then.
        deleteOtherRecords();
    }

    void deleteOtherRecords() {
        std::set<ItemHandle> used;
        for (const auto& [name, record] : records) used.insert(record.storeItem());
        // The iterator erases the item it stands on, so the walk can go on to the next record.
        Velmora5::ItemIterator all(log.storeItem(), TID_XQ99RECTAB);
        while (const ItemHandle record = all.next())
            if (!used.contains(record)) all.eraseCurrent();
    }

    void writeOutput(const Output& output, SetupItemAdaptor item) {
        LogChannelInfo& info = *output.info;
        ItemFields fields = ItemFields::writing(item);
        outputFields(fields, info);
        // Unlike the rate in a source's item, this one is written for logs with samples too.
        changeRate(item, info.ownRate, file.baseUnit);
    }

    void linkOutput(const Output& output, SetupItemAdaptor item) {
        const LogChannelInfo& info = *output.info;
        // The stored references of these outputs aren't derived from the lists, so they must not
        // be overwritten here.
        if (output.keepsStoredSensor || info.hasOwnData) return;
        // Without a sensor in the list, the stored reference goes only if the output has no error
        // message and the reference leads to a sensor that was read.
        if (info.sensor())
            changeReference(item, sensorReference, itemOf(info.sensor()->bookmark.number));
        else if (info.message.empty() && sensorItems.contains(item.getReference(sensorReference).storeItem()))
            item.removeReference(sensorReference); // a sensor that couldn't be read stays
        if (!output.upstream()) return;
        changeReference(item, sourceReference, itemOf(output.upstream()->info->place.bookmark));
        // Only an output fed directly by a source is linked to its record. If the upstream channel
        // is itself computed from a source, the comparison fails. A source that isn't recorded has
        // no entry in `records`.
        if (const auto record = records.find(output.upstream()->info->name);
            record != records.end() && output.upstream()->source() == output.upstream())
            changeReference(item, recordReference, record->second);
    }

    // ---- Options

    void writeOptions() {
        LoggerOptions& options = file.options;
        writeZeroTrigger(options.zeroTrigger);
        ItemFields fields = ItemFields::writing(log);
        optionFields(fields, options, file.loggerType);
        if (isXq1Family(file.loggerType)) {
            // The masks come from the sensors of the channels and must be set before
            // writeLightRules(), which passes the conditions on by copy.
            auto& [first, second] = options.twoLightRules;
            for (LoggerCondition* const condition :
                 {&first.first, &first.second, &second.first, &second.second})
                condition->bitMask = bitMaskOf(*condition);
            // Rules are written from the front without gaps: if the first isn't in use, the count
            // is 0 even if the second is.
            const size_t count = !first.isInUse ? 0 : second.isInUse ? 2 : 1;
            writeLightRules({options.twoLightRules.data(), count});
        }
        if (isXq99Family(file.loggerType)) writeLightRules(options.lightRules);
    }

    static uint64_t bitMaskOf(const LoggerCondition& condition) {
        return condition.channel && condition.channel->sensor() ? condition.channel->sensor()->bitmask : 0;
    }

    void writeZeroTrigger(const LoggerCondition& trigger) {
        // A trigger that is off doesn't create an item, but an item that exists is still
        // rewritten, so a channel that was removed also disappears from the log.
        const bool isOn = trigger.channel && trigger.comparator != 0 && !std::isnan(trigger.threshold);
        if (isOn && log.itemCount(TID_ZERO_TRIGGER) == 0) log.appendItem(TID_ZERO_TRIGGER);
        if (const auto item = log.getItem(TID_ZERO_TRIGGER, 0)) writeCondition(trigger, item);
    }

    void writeLightRules(std::span<const LightRule> rules) {
        // Adds or removes items until there is one for each rule, so getItem() finds an item at
        // each index below. No rules means no items.
        log.setItemCount(TID_LIGHTS, rules.size());
        for (uint32_t index = 0; index < rules.size(); ++index)
            writeLightRule(rules[index], log.getItem(TID_LIGHTS, index));
    }

    void writeLightRule(const LightRule& rule, SetupItemAdaptor item) {
        while (item.itemCount(TID_GROUP) < 2) item.appendItem(TID_GROUP);
        SetupItemAdaptor first = item.getItem(TID_GROUP, 0);
        first.changeValueT<uint8_t>(VID_LOGIC, uint8_t(rule.logic));
        writeCondition(rule.first, first);
        writeCondition(rule.second, item.getItem(TID_GROUP, 1));
        constexpr int32_t secondLogic = 2;
        // Each part has a bit of its own, so adding can't carry. Logic 2 gives 4, a first
        // condition with comparator 2 and gain 1 gives 1 + 8, and a second with comparator 1 and
        // gain 9 gives 64: 77 in all. The largest sum is 87, which fits into the byte.
        const int code = (rule.logic == secondLogic ? 4 : 0) + codeOf(rule.first, 0) + codeOf(rule.second, 1);
        if (isXq1Family(file.loggerType) && file.loggerType != EQUIP_XQ1)
            item.changeValueT<uint8_t>(VID_LOGIC, uint8_t(code));
    }

    /// Returns a condition's code for the newer loggers of the XQ1 family.
    static int codeOf(const LoggerCondition& condition, int index) {
        constexpr uint8_t secondComparator = 2;
        constexpr int8_t lowerByte = 1, upperByte = 9;
        if (!condition.channel) return 0;
        const int8_t gain = condition.channel->sensor() ? condition.channel->sensor()->gain : 0;
        // For index 0 the bits are 1, 8 and 16, for index 1 they are 2, 32 and 64. A channel
        // without a sensor counts as gain 0 and sets neither of the gain bits.
        return (condition.comparator == secondComparator ? index + 1 : 0) +
               (gain == lowerByte ? 24 * index + 8 : 0) + (gain == upperByte ? 48 * index + 16 : 0);
    }

    // Takes the condition by value, so nothing done to it here reaches the caller's options.
    void writeCondition(LoggerCondition condition, SetupItemAdaptor item) {
        ItemFields fields = ItemFields::writing(item);
        conditionFields(fields, condition);
        if (!condition.channel) {
            // Clears what an earlier channel left behind, or the item would still name that
            // channel.
            for (const uint16_t vid : {VID_NAME, VID_CHAN_INDEX, VID_WORD}) item.deleteValue(vid);
            item.removeReference(sourceReference);
            return;
        }
        const LogChannelInfo& channel = *condition.channel;
        // The threshold is stored as the channel's raw value, cut to its lower 16 bits: -1 becomes
        // 65535.
        item.changeValueT<uint16_t>(VID_WORD, uint16_t(channel.rawFromValue(condition.threshold).toInt64()));
        item.changeString(VID_NAME, channel.name);
        // A channel that isn't found in the file's lists is still stored by its name, and the
        // reference stays as it was.
        if (const Channel* const found = file.channelOfInfo(channel))
            changeReference(item, sourceReference, found->item(file.session()));
        if (isXq1Family(file.loggerType))
            item.changeValueT<uint8_t>(VID_CHAN_INDEX, uint8_t(indexOf(channel)));
    }

    /// Counts the sources before `end` that meet a condition.
    template <class Condition>
    int countSources(const Condition& isCounted, const LogChannelInfo* end = nullptr) const {
        // With `end` given, the result is the position of that source among those that meet the
        // condition, starting at 0. Without it, or if it isn't in the list, all sources are looked
        // at.
        int count = 0;
        for (const RCPtr<Source>& source : file.sources) {
            if (source->info.get() == end) break;
            count += isCounted(*source->info);
        }
        return count;
    }

    /// Returns the number that loggers of the XQ1 family have for a channel.
    int indexOf(const LogChannelInfo& channel) const {
        constexpr int beaconIndex = 255;
        if (&channel == file.beaconChannel.get()) return beaconIndex;
        // A computed channel gets the number of the input it comes from. `root` has to stay in
        // scope, because `input` refers to what it holds, and countSources() recognises the end by
        // its address.
        const LogChannelInfoPtr root = channel.rootSource();
        const LogChannelInfo& input = root ? *root : channel;
        const auto hasType = [](uint32_t type) {
            return [type](const LogChannelInfo& info) { return info.input.type == type; };
        };
        const auto isAnalogue = [this](const LogChannelInfo& info) {
            return info.isAnalogue(file.loggerType);
        };
        // For EQUIP_XQ1, an analogue input with two others before it gets 2 | 0x80 = 130. Any
        // other input gets one more than the CAN sources before it, so 3 after two of them.
        if (file.loggerType == EQUIP_XQ1)
            return isAnalogue(input)
                       ? countSources(isAnalogue, &input) | 0x80
                       : countSources([](const LogChannelInfo& info) { return info.rootInput().isCan; },
                                      &input) +
                             1;
        // Type 3 is tested before the analogue inputs, so an input that is both is counted by its
        // type. With twelve of its type before it, it gets 12 - 11 = 1.
        if (input.input.type == 3) return countSources(hasType(3), &input) - 11;
        if (isAnalogue(input)) return countSources(isAnalogue, &input) - 39;
        if (input.input.type == 0) return countSources(hasType(0), &input) + 1;
        // Type 2 is numbered on from type 0: with four sources of type 0 and one of type 2 before
        // it, an input gets 4 + 1 + 1 = 6. Types not handled above get 0.
        return input.input.type == 2 ? countSources(hasType(0)) + countSources(hasType(2), &input) + 1 : 0;
    }

    File& file;
    SetupItemAdaptor log;
    // Items of the listed sensors, filled by write() before linkOutput() reads it.
    std::set<ItemHandle> sensorItems;
    std::map<String, SetupItemAdaptor> records; ///< of the sources, by their names
};

// ---- Notes

/// Returns the items of the notes: one for the user's own text, and one below it for the fields.
std::pair<SetupItemAdaptor, SetupItemAdaptor> makeNoteItems(const Velmora5::Session& session) {
    const ItemHandle text = Velmora5::firstOrAppend(session.root(), TID_NOTES);
    // Both items have the same type and differ only by depth, so the fields must be looked up
    // below the text, not beside it.
    return {text, Velmora5::firstOrAppend(text, TID_NOTES)};
}

void writeNote(SetupItemAdaptor item, const String& text) {
    constexpr size_t longest = 65'533; // in bytes, without the NUL and the mark for the encoding
    // The limit applies to the UTF-8 form: 32767 characters of two bytes each take 65534 bytes and
    // are refused. The check comes before the item is touched, so the former note stays.
    if (text.toUtf8().size() > longest)
        throw quor::Exception(
            translate("The notes are too long. A log holds no more than 65533 characters."));
    if (text.empty())
        item.deleteValue(VID_LONG_VARSTR);
    else
        item.changeString(VID_LONG_VARSTR, text);
}

void writeNotes(File& file) {
    file.notes.buildSkeleton();
    file.updateNotes();
    file.notes.setModifiedNow();
    // The fields must be complete by now, since toText() below takes them as they are.
    const auto [text, fields] = makeNoteItems(file.session());
    writeNote(text, file.freeNotes);
    writeNote(fields, file.notes.toText());
}

// ---- Files

/// Saves the session. An enciphered log keeps its encipherment. A log that is enciphered for the first time
/// gets the program's pass phrase.
void saveSession(const File& file, const String& path, const String& failure) {
    // The name needs a variable of its own, because the parameters for saving hold only a pointer
    // to its characters.
    const std::string name = path.toUtf8(), &passPhrase = LogKeys::ofProgram().passPhrase;
    const VM5_FileOption encipher[] = {{VM5_OPTION_PASSWORD, uint32_t(passPhrase.size()), passPhrase.data()},
                                       {VM5_OPTION_ENCIPHER, file.isEnciphered(), nullptr}};
    const VM5_FileOptions options{std::size(encipher), encipher};
    // True if the session's file is already in the wanted state, enciphered or plain. No options
    // are passed then, so the pass phrase in use isn't replaced. They are passed only when the
    // state changes, in either direction.
    const bool goesOn =
        file.isEnciphered() == (VM5_fileType(file.session().handle()) == VM5_FILE_TYPE_ENCIPHERED);
    const VM5_FileParams target{
        .flags = VM5_FILE_NAME, .source = name.c_str(), .options = goesOn ? nullptr : &options};
    if (file.session().save(target) != VM5_ERROR_NONE) throw VelmoraError(failure, file.session());
}

/// Copies all items below `source`, but not the samples in the log's item.
void copyItems(ItemHandle source, const Velmora5::Session& target) {
    const auto require = [&](bool isCopied) {
        if (!isCopied) throw VelmoraError(target);
    };
    // Copies an item without its children, so that the caller can choose which of them follow.
    const auto appendCopy = [&](ItemHandle parent, ItemHandle original) {
        const ItemHandle copy = Velmora5::appendItem(parent, VM5_getTid(original, nullptr));
        require(copy && VM5_copyValues(original, copy) == VM5_ERROR_NONE);
        return copy;
    };
    require(VM5_copyValues(source, target.root()) == VM5_ERROR_NONE);
    // Items directly below the root are copied by their values, and their parts one by one, as
    // this is the level at which TID_DATA is left out.
    for (const uint16_t tid : Velmora5::getTypeList(source)) {
        for (const ItemHandle child : Velmora5::ItemIterator(source, tid)) {
            const ItemHandle copy = appendCopy(target.root(), child);
            for (const uint16_t partTid : Velmora5::getTypeList(child))
                for (const ItemHandle part : Velmora5::ItemIterator(child, partTid))
                    if (partTid != TID_DATA) require(VM5_copyItem(part, copy) != nullptr);
        }
    }
}

} // namespace

// Changes the session only in memory. If a note is too long, the exception comes after the setup
// has been written there.
void writeSetup(File& file) {
    SetupWriter(file).write();
    writeNotes(file);
}

void saveAs(File& file, const String& path) {
    writeSetup(file);
    saveSession(file, path, translate("Failed to save '%0'").arg(path));
    // Reached only if saving succeeded, so after a failure the file keeps its former path.
    file.setPath(path);
}

// Saves the session with new notes but without carrying over changes to the lists or options. The
// file's path stays the same, even if another one is given.
void saveNotes(File& file, const String& path) {
    if (!file.session().handle()) throw quor::Exception(translate("Log file is not open."));
    writeNotes(file);
    saveSession(file, path, translate("Failed to save to file."));
}

void copySetup(File& file, File& target) {
    // Brings the session of `file` up to date first, because the items are copied from there and
    // not from the lists.
    writeSetup(file);
    target.reset();
    copyItems(file.session().root(), target.session());
    target.setEnciphered(file.isEnciphered());
    // The target has only items so far. Reading them fills its lists and options.
    target.readSetup();
}

void extractSetup(File& file, File& target) {
    copySetup(file, target);
    target.clearData();
    // Comes after clearData(), so that the notes are updated for a log without samples.
    target.updateNotes();
}

} // namespace qtr::stf
