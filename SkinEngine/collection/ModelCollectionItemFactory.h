// Makes the items of collections in data models: each is a small model of its own, whose
// objects the surrounding model knows, too.
#pragma once

#include "SkinEngine/collection/ItemSlots.h"
#include "SkinEngine/model/SkinModelFactory.h"
#include "foundation/serialization/MemDataObject.h"

namespace Ardel::AppEngine {

class CSkinModelCollectionItemFactory : public TItemSlots<ISkinCollectionItem> {
public:
    using CCustomActions = std::shared_ptr<CSkinModelFactory::CCustomActions>;

    // The block is what each item replays. The parser is the one that has read it: paths in
    // the block resolve as they would there.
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
