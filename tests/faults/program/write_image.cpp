// Writes folders to the disc in the first drive, as the disc writing program does but without a window. Gives 0 when
// the disc was written; else it prints the reason.

#include "platform/com/server.h"
#include "platform/disc/api/data_writer.h"

#include <iostream>
#include <thread>

int main(int count, char** arguments)
try {
    auto const writer = com::Create<CDataWriter3>();
    if (!writer)
        return 2;
    auto const succeeds = [&](HRESULT begun) {
        int32_t operation = begun == S_OK ? disc::kBusy : disc::kIdle, error = disc::kOperationFailed;
        while (operation != disc::kIdle) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            writer->get_operation(&operation);
        }
        writer->get_operationLastError(&error);
        return begun == S_OK && error == disc::kWriterDone;
    };
    bool done = succeeds(writer->DetectDrives());
    for (int i = 1; done && i < count; i++)
        done = succeeds(writer->ItemAdd(com::Bstr(arguments[i]).Get()));
    done = done && succeeds(writer->WriteStart());
    com::Variant reason;
    writer->GetAdditionalParam(com::Bstr("Last Reason").Get(), &reason);
    std::cerr << reason.AsText().value_or("") << std::endl;
    return done ? 0 : 1;
} catch (const std::exception& error) {
    std::cerr << error.what() << std::endl;
    return 1;
}
