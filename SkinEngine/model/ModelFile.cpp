#include "SkinEngine/model/ModelFile.h"

#include "SkinEngine/model/SkinModelFactory.h"

namespace Ardel::AppEngine {

bool LoadModelFile(const char* file, ISkinModel& model, Core::IMessageLog& log) {
    CSkinParser parser(log);
    CSkinModelFactory modelFactory(log, parser, model);
    constexpr bool preParse = true;
    return modelFactory.ParseFile(file, preParse);
}

} // namespace Ardel::AppEngine
