/*
 * Explicitly instantiates TStaticFactory for CTestProperty, so that its members are generated
 * here.
 */
#include "tests/plugin/EveryKindEffect.h"

using Ardel::Audio::Plugin::CTestProperty;
using Ardel::DataModel::Objects::IDynamicPropertyValue;

template struct Ardel::Runtime::TStaticFactory<CTestProperty, IDynamicPropertyValue>;
