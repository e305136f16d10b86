#pragma once

#include "platform/base/files.h"
#include "platform/base/process.h"
#include "platform/com/server.h"
#include "platform/disc/api/data_writer.h"

#include <gmock/gmock.h>
#include <thread>

namespace disc {

using namespace std::chrono_literals;
using base::Path;

// The writer with one drive, whose disc is an image file, and a caller who waits for every operation.
class DiscWriter : public testing::Test {
protected:
    // With settings the drive holds one disc, else there is always a next one.
    void PutIn(const std::string& settings = {})
    {
        if (!settings.empty())
            base::ReplaceFile(image_.string() + ".drive", settings);
        setenv("DISC_IMAGES", image_.c_str(), 1);
        ASSERT_EQ(After(writer_->DetectDrives()), kWriterDone);
        ASSERT_EQ(After(writer_->Refresh()), kWriterDone);
        // Only a chosen speed slows the drive down.
        ASSERT_EQ(After(writer_->DetectWriteSpeedsSet()), kWriterDone);
    }

    // The result of an operation that was just begun.
    int32_t After(HRESULT begun)
    {
        EXPECT_EQ(begun, S_OK);
        while (Get(&IDataWriter3::get_operation) != kIdle)
            std::this_thread::sleep_for(1ms);
        return Get(&IDataWriter3::get_operationLastError);
    }
    template <class T>
    T Get(HRESULT (IDataWriter3::*getter)(T*))
    {
        T value{};
        EXPECT_EQ((writer_.Get()->*getter)(&value), S_OK);
        return value;
    }
    std::string GetText(HRESULT (IDataWriter3::*getter)(BSTR*)) { return com::Bstr::Adopt(Get(getter)).ToUtf8(); }

    int32_t Add(const std::string& path) { return After(writer_->ItemAdd(com::Bstr(path).Get())); }
    int32_t Write(const std::string& label = "Disc", bool verify = true)
    {
        writer_->put_volumeLabel(com::Bstr(label).Get());
        writer_->SetAdditionalParam(com::Bstr("cdVerification").Get(), com::Variant::Bool(verify));
        return After(writer_->WriteStart());
    }
    std::string Reason()
    {
        com::Variant reason;
        writer_->GetAdditionalParam(com::Bstr("Last Reason").Get(), &reason);
        return reason.AsText().value_or("");
    }
    Path Make(const std::string& name, const std::string& content = "content")
    {
        Path const file = folder_.Location() / name;
        create_directories(file.parent_path());
        EXPECT_TRUE(base::ReplaceFile(file, content));
        return file;
    }

    base::TempFolder folder_;
    Path image_ = folder_.Location() / "Disc.iso";
    ComPtr<IDataWriter3> writer_ = com::Create<CDataWriter3>();
};

}
