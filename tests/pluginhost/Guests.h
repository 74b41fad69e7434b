// Libraries of guests in a folder of the test's own, so that they can come and go.
#pragma once

#include "foundation/system/Thread.h"
#include "tests/TestFolder.h"
#include "tests/guests/Guest.h"

#include <filesystem>
#include <gtest/gtest.h>

class CGuestFolder : public CTestFolder {
public:
    // Answers the path.
    std::string Install(const std::string& guest, const std::string& name) const {
        std::filesystem::create_directories((path / name).parent_path());
        std::filesystem::copy_file(std::filesystem::path(GUESTS_FOLDER) / (guest + ".so"), path / name);
        return At(name);
    }
};

// Keeps a library loaded and shows what its plug-ins have seen.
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
