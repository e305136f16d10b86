/*
 * Sets up a COM server module that offers one empty class under two class identifiers, both with
 * the same two program names.
 */
#include "platform/com/server.h"

namespace {

class Thing : public com::Object<IUnknown> { };

com::ServerModule module("Test", "{6E6A2D4C-0D3B-4B63-9A55-6D2A3C8E0001}"_guid,
    {
        com::Serve<Thing>("{6E6A2D4C-0D3B-4B63-9A55-6D2A3C8E0002}"_guid, "CFirst", "Test.Thing.1", "Test.Thing"),
        com::Serve<Thing>("{6E6A2D4C-0D3B-4B63-9A55-6D2A3C8E0003}"_guid, "CSecond", "Test.Thing.1", "Test.Thing"),
    });

}

COM_SERVER_ENTRY_POINTS(module)
