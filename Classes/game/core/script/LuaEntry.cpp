#include "game/core/script/LuaEntry.h"

#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/script/Binder.h"

namespace varn {

namespace {

// In this order; each holds the classes that name it in their bindings.
constexpr const char* kModules[] = {
    "engine", "varn", "varnnet", "varnmamager", "varnutils", "varncommon", "varntween", "varnextend", "varnmodel", "varnextra",
    "varnui", "varnworld", "varnmvc", "varncity", "varnactoranimation", "varnbuilding", "varnplatform", "varnupdate",
    "varnmailmodel", "varnbattle", "varncurrencymodel",
};

} // namespace

int LuaEntry::init()
{
    engine::ScriptEngine* scripts = engine::ScriptEngine::instance();
    engine::ScriptEngine::setCurrent(scripts);
    for (const char* module : kModules) engine::registerScriptModule(scripts->state(), module);
    for (const char* archive : {"common.data", "main.data"}) scripts->stack()->loadArchive(engine::files::fullPath(archive));
    scripts->execute("require 'launcher'");
    return 1;
}

} // namespace varn
