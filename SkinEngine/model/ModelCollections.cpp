// Reads the collections of a model. Their content is recorded. The first pass replays it once, with "[*]" in
// place of an item's number, to find out which names the items will use.
#include "SkinEngine/collection/ModelCollectionItemFactory.h"
#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/model/PropertyParam.h"

#include <algorithm>
#include <limits>

namespace Ardel::AppEngine {

using namespace DataModel;

namespace {

constexpr char AnyItem[] = "[*]";

} // namespace

bool CSkinModelFactory::OnPreParseCollectionStart(const Attributes& attributes) {
    parser_.StartRecording(std::make_unique<Containers::CNamedAttributes>(attributes));
    return true;
}

bool CSkinModelFactory::OnPreParseCollectionEnd() {
    std::unique_ptr<Containers::CNamedAttributes> attributes;
    const auto block = parser_.StopRecording(&attributes);
    if (!block || !attributes) return true;
    // If the collection's id is "voices", "$item_id$" in the content becomes "voices[*]". The attribute
    // "item_name" sets another name than "item_id".
    const char* const customName = attributes->GetAttribute("item_name");
    const char* const itemName = customName ? customName : "item_id";
    Containers::CNamedAttributes parameters;
    parameters.SetAttribute(itemName, JoinText({attributes->GetAttribute("id"), AnyItem}).GetString());
    // A FOREACH names the collections that it follows. For "notes", "$notes_item_id$" becomes "notes[*]".
    if (const char* const sources = attributes->GetAttribute("collection_id"))
        for (const Core::CCharString& source : SplitList(sources))
            parameters.SetAttribute(JoinText({source.GetString(), "_", itemName}).GetString(),
                                    JoinText({source.GetString(), AnyItem}).GetString());
    parser_.ReplayInIsolation(*block, parameters); // since each item will have a parser of its own
    return true;
}

bool CSkinModelFactory::OnCollectionStart(const Attributes& attributes) {
    openCollection_ = nullptr;
    parser_.StartRecording(); // if the attribute "id" is missing, OnCollectionEnd discards the content
    const char* const id = attributes.GetAttribute("id");
    if (!id) {
        log_.Log(Core::MessageError, "Cannot create collection, id field is empty.", 0);
        return false;
    }
    auto* const collection = new CSkinCollection(id); // the model will own it
    openCollection_ = collection;
    if (const char* const itemName = attributes.GetAttribute("item_name")) collection->SetItemName(itemName);

    const int min = GetAttributeAsInt(attributes, "min_count", 0);
    const int max = GetAttributeAsInt(attributes, "max_count", std::numeric_limits<int32_t>::max());
    const int count = std::min(std::max(GetAttributeAsInt(attributes, "count", 0), min), max);
    collection->SetCountRange(min, max);
    // A stored state may be damaged and contain a huge count, so there is always a limit for it.
    const bool hasMax = attributes.GetAttribute("max_count") != nullptr;
    const CStoredCountLimit storedLimit{hasMax ? max : std::max(count, CStoredCountLimit::DefaultMax)};
    if (*id)
        model_.AddCollection(id, collection, storedLimit, OwnedByModel);
    else // no element can refer to the collection, but the model still owns it
        model_.AddDisconnectable(collection, OwnedByModel);

    const CPropertyInfo countProperty{.name = "count",
                                      .type = Objects::ParamInteger,
                                      .min = static_cast<double>(min),
                                      .max = static_cast<double>(max),
                                      .defaultValue = count};
    const bool ok =
        ExposeProperty(*this, attributes, NoPrefix, countProperty, *collection, &CSkinCollection::GetCount,
                       &CSkinCollection::SetCount, {&collection->GetChangedEvent()});
    ReadPersistenceFlags(id, attributes);
    // Creates the items in OnModelEnd, since they may refer to objects that are declared further down.
    countCommands_.push_back(
        std::make_unique<Core::CFunctionCommand>([collection, count] { collection->SetCount(count); }));
    return ok;
}

bool CSkinModelFactory::OnForEachStart(const Attributes& attributes) {
    openCollection_ = nullptr;
    parser_.StartRecording(); // if "collection_id" is missing, OnCollectionEnd discards the content
    const char* const sources = attributes.GetAttribute("collection_id");
    if (!sources) {
        log_.Log(Core::MessageError, "Cannot create \"foreach\" collection, collection_id field is empty.",
                 0);
        return false;
    }
    const char* const id = attributes.GetAttribute("id");
    auto* const collection = new CForEachSkinCollection(id); // the model will own it
    openCollection_ = collection;
    if (const char* const itemName = attributes.GetAttribute("item_name")) collection->SetItemName(itemName);
    if (id && *id)
        model_.AddCollection(id, collection, OwnedByModel);
    else // no element can refer to the collection, but the model still owns it
        model_.AddDisconnectable(collection, OwnedByModel);

    const bool ok = ExposeConstProperty(
        *this, attributes, NoPrefix, {"count", Objects::ParamInteger, 0, std::numeric_limits<int32_t>::max()},
        *collection, &CForEachSkinCollection::GetCount, {&collection->GetChangedEvent()});
    // OnModelEnd runs these commands, because the collections may be declared further down.
    for (const Core::CCharString& source : SplitList(sources))
        forEachSourceCommands_.push_back(CreateConnectCommand<IConstCollection>(
            source.GetString(), [collection, source](IConstCollection* followed) {
                if (followed)
                    collection->AddCollection(source.GetString(), *followed);
                else // the followed collection was removed
                    collection->RemoveCollection(source.GetString());
            }));
    return ok;
}

bool CSkinModelFactory::OnCollectionEnd() {
    auto block = parser_.StopRecording();
    if (!block) return true;
    return AddCollectionItemFactory(std::make_unique<CSkinModelCollectionItemFactory>(
        GetLookupModel(), std::move(block), parser_, customActions_));
}

bool CSkinModelFactory::AddCollectionItemFactory(std::unique_ptr<ISkinCollectionItemFactory> factory) {
    if (CSkinCollectionBase* const collection = std::exchange(openCollection_, nullptr))
        collection->SetItemFactory(std::move(factory));
    return true;
}

} // namespace Ardel::AppEngine
