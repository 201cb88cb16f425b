/*
 * Pins the libraries that are loaded at the time of the call, so that a later dlclose leaves them
 * mapped.
 */
#include "host/visit/KeepLibraries.h"

#include <dlfcn.h>
#include <link.h>

#include <string>
#include <vector>

namespace visit {

void keepLibrariesLoaded()
{
    std::vector<std::string> paths;
    dl_iterate_phdr(
        [](dl_phdr_info* info, size_t, void* list) {
            static_cast<std::vector<std::string>*>(list)->emplace_back(info->dlpi_name);
            return 0;
        },
        &paths);
    // RTLD_NOLOAD brings in nothing new. The main program has an empty name.
    for (const std::string& path : paths)
        if (!path.empty()) dlopen(path.c_str(), RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
}

} // namespace visit
