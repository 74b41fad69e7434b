// Makes the items of collections in data models: each is a small model of its own, whose
// objects the surrounding model knows, too.
#pragma once

#include "SkinEngine/collection/CollectionItem.h"
#include "SkinEngine/parser/SkinParser.h"
#include "foundation/serialization/MemDataObject.h"

#include <memory>
#include <vector>

namespace Ardel::AppEngine {

class ISkinModel;

class CSkinModelCollectionItemFactory : public virtual ISkinCollectionItemFactory {
public:
    // The block is what each item replays. The parser is the one that has read it: paths in
    // the block resolve as they would there.
    CSkinModelCollectionItemFactory(ISkinModel& model, std::unique_ptr<IParsedTemplate> block,
                                    CSkinParser& parser);

    int32_t GetCount() const override { return static_cast<int32_t>(items_.size()); }
    void BeginResize(int delta) override;
    void CreateItem(int index, const Containers::IConstNamedAttributes& parameters) override;
    void DeleteItem(int index) override;
    ISkinCollectionItem* GetItem(int index) override { return items_[index].get(); }
    void EndResize(int delta) override;

private:
    ISkinModel& model_;
    std::unique_ptr<IParsedTemplate> block_;
    Serialization::CMemDataObject parserState_;
    using CItems = std::vector<std::unique_ptr<ISkinCollectionItem>>;
    CItems items_;
    const std::shared_ptr<CItems> deleted_ = std::make_shared<CItems>(); // as soon as nothing of them runs
};

} // namespace Ardel::AppEngine
