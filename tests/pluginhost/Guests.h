// Gives access to the libraries of test plug-ins ("guests"). CGuestFolder copies them to a folder of the
// test, where they can be renamed or deleted.
#pragma once

#include "foundation/system/Thread.h"
#include "tests/TestFolder.h"
#include "tests/guests/Guest.h"

#include <filesystem>
#include <gtest/gtest.h>

class CGuestFolder : public CTestFolder {
public:
    // Returns the path of the copy.
    std::string Install(const std::string& guest, const std::string& name) const {
        std::filesystem::create_directories((path / name).parent_path());
        std::filesystem::copy_file(std::filesystem::path(GUESTS_FOLDER) / (guest + ".so"), path / name);
        return At(name);
    }
};

// Keeps a library loaded, so that the test can look at its plug-ins through `record`.
class CGuestLibrary {
public:
    explicit CGuestLibrary(const std::string& path)
        : module_(Ardel::System::LoadDynamicLibrary(path.c_str())),
          record(*static_cast<CGuestRecord*>(Ardel::System::GetLibraryFunction(module_, "guestRecord"))) {}
    CGuestLibrary(const CGuestLibrary&) = delete;
    ~CGuestLibrary() { Ardel::System::FreeDynamicLibrary(module_); }

private:
    void* const module_;

public:
    CGuestRecord& record;
};
