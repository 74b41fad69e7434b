// Makes the items of collections in data models: each is a small model of its own, whose
// objects the surrounding model knows, too.
#pragma once

#include "SkinEngine/collection/ItemSlots.h"
#include "SkinEngine/parser/SkinParser.h"
#include "foundation/serialization/MemDataObject.h"

namespace Ardel::AppEngine {

class ISkinModel;

class CSkinModelCollectionItemFactory : public TItemSlots<ISkinCollectionItem> {
public:
    // The block is what each item replays. The parser is the one that has read it: paths in
    // the block resolve as they would there.
    CSkinModelCollectionItemFactory(ISkinModel& model, std::unique_ptr<IParsedTemplate> block,
                                    CSkinParser& parser);

    void CreateItem(int index, const Containers::IConstNamedAttributes& parameters) override;

private:
    ISkinModel& model_;
    std::unique_ptr<IParsedTemplate> block_;
    Serialization::CMemDataObject parserState_;
};

} // namespace Ardel::AppEngine
