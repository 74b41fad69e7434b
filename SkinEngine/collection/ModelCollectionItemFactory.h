// Creates the items of collections in data models. Each item is a small model, whose objects are also
// registered in the surrounding model.
#pragma once

#include "SkinEngine/collection/ItemSlots.h"
#include "SkinEngine/model/SkinModelFactory.h"
#include "foundation/serialization/MemDataObject.h"

namespace Ardel::AppEngine {

class CSkinModelCollectionItemFactory : public TItemSlots<ISkinCollectionItem> {
public:
    using CCustomActions = std::shared_ptr<CSkinModelFactory::CCustomActions>;

    // `block` is the content of the collection's element, which is replayed for each item. `parser` must be
    // the one that has read it, so that relative paths in it are resolved correctly.
    CSkinModelCollectionItemFactory(ISkinModel& model, std::unique_ptr<IParsedTemplate> block,
                                    CSkinParser& parser, CCustomActions customActions);

    void CreateItem(int index, const Containers::IConstNamedAttributes& parameters) override;

private:
    ISkinModel& model_;
    std::unique_ptr<IParsedTemplate> block_;
    const CCustomActions customActions_;
    Serialization::CMemDataObject parserState_;
};

} // namespace Ardel::AppEngine
