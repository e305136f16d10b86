/*
 * Offers the disc writer to COM clients as this server's one class.
 */
#include "platform/com/server.h"
#include "writer.h"

static com::ServerModule module("DataWriter3", "{7C4B3C52-0D0E-4B5F-8A0A-54E0B1D7C6A9}"_guid,
    {com::Serve<disc::Writer>(CDataWriter3::Clsid, "DataWriter3", "KIVDataWriter3Lib.DataWriter3")});

COM_SERVER_ENTRY_POINTS(module)
