#pragma once

#include "field.h"

#include "platform/ui/widgets/memo.h"

namespace disctorch {

// One line of text.
class TKVZEdit : public Field<TEdit> {
public:
    using Field::Field;

protected:
    std::string ElementName() const override { return "TKVZEdit"; }
};

// Many lines of text.
class TKVZMemo : public Field<TMemo> {
public:
    using Field::Field;

    Property<TKVZBorderStyle>& BorderStyle = Style;

protected:
    std::string ElementName() const override { return "TKVZMemo"; }
    int LeastHeight() const override { return 0; }
};

}
