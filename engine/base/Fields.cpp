/*
 * Converts between stored values and C++ fields. The ReadField overloads check the stored form and
 * throw on a mismatch, and the WriteField overloads produce the stored form. Records are walked
 * field by field with the help of their ClassInfo, and the function pointers in each FieldType
 * lead back to such overloads, so records inside records recurse. Copying a record takes two steps
 * in a fixed order: CopyFields assigns the fields, then RelinkRecord redirects references that
 * still point into the original.
 */
#include "engine/base/Fields.h"

#include <cstdio>
#include <limits>

#include "engine/base/ColorText.h"
#include "engine/base/Json.h"
#include "engine/base/Members.h"

namespace engine {
namespace {

template <class T>
T ReadInteger(const Value& stored) {
    // The argument 0.5 is no whole number, so if it comes back as the result, the test below
    // refuses it like 3.5. NaN is refused as well, since it differs from itself. For the unsigned
    // type the lower limit is 0, which rules out -1.
    const double value = stored.ToDouble(0.5);
    if (value != std::trunc(value) || value < static_cast<double>(std::numeric_limits<T>::min()) ||
        value > static_cast<double>(std::numeric_limits<T>::max()))
        ThrowWrongField(stored, std::is_signed_v<T> ? "an integer" : "a non-negative integer");
    // The double serves only for the checks: above 2^53 it can't hold every whole number.
    return static_cast<T>(stored.ToLong());
}

// Fills as many numbers as the list must have.
template <std::size_t N>
void ReadNumbers(const Value& stored, float (&numbers)[N], std::string_view wanted) {
    // The size of the caller's array sets the count: a Vector3 refuses both [1, 2] and [1, 2, 3,
    // 4]. The callers assign their field only after this has returned, so a refused value leaves
    // it unchanged.
    if (!stored.IsList() || stored.Size() != N) ThrowWrongField(stored, wanted);
    for (std::size_t i = 0; i < N; ++i) {
        if (!stored[i].IsNumber()) ThrowWrongField(stored, wanted);
        numbers[i] = stored[i].ToFloat();
    }
}

Value Numbers(std::initializer_list<float> numbers) {
    Value list = Value::List();
    for (const float number : numbers)
        list.Add(number);
    return list;
}

}  // namespace

void ThrowWrongField(const Value& stored, std::string_view wanted) {
    std::string text = WriteJson(stored);
    // Long lists and tables would swamp the message, so only the first 60 characters of the JSON
    // are quoted.
    if (text.size() > 60) text = text.substr(0, 60) + "...";
    throw Error(text + " is not " + std::string(wanted));
}

// FieldTypeOf installs this for types without a ReadField and WriteField pair. They can still be
// members of a class, and only an attempt to read one from content fails.
void RefuseField(const Value& stored, void*, FieldReader&) {
    ThrowWrongField(stored, "of a type that content can hold");
}

void ReadField(const Value& stored, bool& field, FieldReader&) {
    if (stored.GetKind() != Value::Kind::Bool) ThrowWrongField(stored, "true or false");
    field = stored.ToBool();
}
void ReadField(const Value& stored, std::int32_t& field, FieldReader&) {
    field = ReadInteger<std::int32_t>(stored);
}
void ReadField(const Value& stored, std::uint32_t& field, FieldReader&) {
    field = ReadInteger<std::uint32_t>(stored);
}
void ReadField(const Value& stored, std::int64_t& field, FieldReader&) {
    field = ReadInteger<std::int64_t>(stored);
}
void ReadField(const Value& stored, float& field, FieldReader&) {
    if (!stored.IsNumber()) ThrowWrongField(stored, "a number");
    field = stored.ToFloat();
}
void ReadField(const Value& stored, double& field, FieldReader&) {
    if (!stored.IsNumber()) ThrowWrongField(stored, "a number");
    field = stored.ToDouble();
}
void ReadField(const Value& stored, std::string& field, FieldReader&) {
    if (!stored.IsText()) ThrowWrongField(stored, "a text");
    field = stored.ToText();
}
void ReadField(const Value& stored, TextKey& field, FieldReader& reader) {
    // Reads the key as an ordinary string first, so a value that isn't text is refused before the
    // reader sees it. An empty key means no text and is not looked up.
    ReadField(stored, field.key, reader);
    if (!field.key.empty()) reader.CheckText(field.key);
}
void ReadField(const Value& stored, Vector2& field, FieldReader&) {
    float n[2];
    ReadNumbers(stored, n, "[x, y]");
    field = {n[0], n[1]};
}
void ReadField(const Value& stored, Vector3& field, FieldReader&) {
    float n[3];
    ReadNumbers(stored, n, "[x, y, z]");
    field = {n[0], n[1], n[2]};
}
void ReadField(const Value& stored, Vector4& field, FieldReader&) {
    float n[4];
    ReadNumbers(stored, n, "[x, y, z, w]");
    field = {n[0], n[1], n[2], n[3]};
}
void ReadField(const Value& stored, Quaternion& field, FieldReader&) {
    float n[3];
    ReadNumbers(stored, n, "a rotation [x, y, z] in degrees");
    // Content holds three angles rather than the four components; WriteField turns the rotation
    // back into angles.
    field = Quaternion::Euler({n[0], n[1], n[2]});
}
void ReadField(const Value& stored, Color& field, FieldReader& reader) {
    // The two colour overloads share the work: text is parsed by the one for Color32, a list of
    // numbers by this one. Each hands over only the form that it doesn't read itself, so they
    // can't call each other endlessly. A value that is neither ends in ReadNumbers, which throws.
    if (stored.IsText()) {
        Color32 bytes;
        ReadField(stored, bytes, reader);
        field = ToColor(bytes);
        return;
    }
    float n[4];
    ReadNumbers(stored, n, "a colour, \"#RRGGBB\" or [r, g, b, a]");
    field = {n[0], n[1], n[2], n[3]};
}
void ReadField(const Value& stored, Color32& field, FieldReader& reader) {
    // Passes on the stored value itself, and only the result is converted to bytes.
    if (!stored.IsText()) {
        Color color;
        ReadField(stored, color, reader);
        field = ToColor32(color);
        return;
    }
    const auto color = ParseColor(stored.ToText());
    if (!color) ThrowWrongField(stored, "a colour, \"#RRGGBB\" or \"#RRGGBBAA\"");
    field = *color;
}
void ReadField(const Value& stored, Rect& field, FieldReader&) {
    float n[4];
    ReadNumbers(stored, n, "[x, y, width, height]");
    field = {n[0], n[1], n[2], n[3]};
}
void ReadField(const Value& stored, Value& field, FieldReader&) {
    field = stored;
}

Value WriteField(bool field) {
    return field;
}
Value WriteField(std::int32_t field) {
    return field;
}
Value WriteField(std::uint32_t field) {
    // Widened to 64 bits with a sign, so that values above 2147483647 stay positive.
    return static_cast<std::int64_t>(field);
}
Value WriteField(std::int64_t field) {
    return field;
}
Value WriteField(float field) {
    return field;
}
Value WriteField(double field) {
    return field;
}
Value WriteField(const std::string& field) {
    return field;
}
Value WriteField(const TextKey& field) {
    return field.key;
}
Value WriteField(const Vector2& field) {
    return Numbers({field.x, field.y});
}
Value WriteField(const Vector3& field) {
    return Numbers({field.x, field.y, field.z});
}
Value WriteField(const Vector4& field) {
    return Numbers({field.x, field.y, field.z, field.w});
}
Value WriteField(const Quaternion& field) {
    return WriteField(EulerAngles(field));
}
Value WriteField(const Color& field) {
    return Numbers({field.r, field.g, field.b, field.a});
}
Value WriteField(const Color32& field) {
    // Exactly enough for '#', eight hexadecimal digits and the terminating zero. Alpha is written
    // even when the colour is opaque.
    char text[10];
    std::snprintf(text, sizeof(text), "#%02X%02X%02X%02X", field.r, field.g, field.b, field.a);
    return text;
}
Value WriteField(const Rect& field) {
    return Numbers({field.x, field.y, field.width, field.height});
}
Value WriteField(const Value& field) {
    return field;
}

// A number is taken as it is, whether or not the enumeration declares it. Text is split at each
// '|', blanks around a part are ignored, and the parts are joined bit by bit: with A = 1 and C =
// 4, "A | C" gives 5.
int ReadEnum(const Value& stored, const EnumNames& names) {
    if (stored.IsNumber()) return ReadInteger<int>(stored);
    int value = 0;
    std::string_view rest = stored.ToText();
    // The body runs at least once, so an empty text has one blank part and is refused instead of
    // being read as 0.
    do {
        const std::string_view part = rest.substr(0, rest.find('|'));
        // The last part has no '|' behind it; the minimum keeps the removal within the text.
        rest.remove_prefix(std::min(part.size() + 1, rest.size()));
        const std::size_t begin = part.find_first_not_of(' ');
        const auto bits = begin == part.npos
                              ? std::nullopt
                              : names.Value(part.substr(begin, part.find_last_not_of(' ') + 1 - begin), true);
        if (!bits) ThrowWrongField(stored, "a " + std::string(names.Type()));
        value |= *bits;
    } while (!rest.empty());
    return value;
}

Value WriteEnum(int value, const EnumNames& names) {
    const std::string_view name = names.Name(value);
    if (!name.empty()) return name;
    // A set of flags, if the declared ones make up the whole value.
    std::string joined;
    int left = value;
    for (const auto& entry : names.Entries()) {
        // An entry of 0 would match any value, so it is skipped. An entry counts only if all its
        // bits are still left: with A = 1, B = 2 and C = 4, the value 5 becomes "A|C".
        if (entry.value == 0 || (left & entry.value) != entry.value) continue;
        joined.append(joined.empty() ? "" : "|").append(entry.name);
        left &= ~entry.value;
    }
    // Bits that no entry covers would be lost in the joined names, so the plain number is written:
    // with the same entries, 9 leaves 8 over and is stored as 9.
    return left == 0 ? Value(joined) : Value(value);
}

// Fills a record that already exists: fields that the table doesn't mention keep their present
// value, while a key without a field is an error. A failure midway leaves the fields read so far
// changed.
void ReadRecord(const Value& stored, void* record, const ClassInfo& info, FieldReader& reader) {
    if (!stored.IsTable()) ThrowWrongField(stored, "a " + info.name);
    // Taken by reference because a FieldReader may rewrite the stored value in place; a copy would
    // lose that change.
    for (const auto& [key, value] : stored.Members()) {
        if (info.make && key == "class") continue;  // already used to choose the class
        const FieldMember* field = info.Field(key);
        if (!field) throw Error(info.name + " has no field " + key);
        try {
            field->type->read(value, field->In(record), reader);
        } catch (const Error& error) {
            // Each level puts its own name in front, so the message shows the path to the wrong
            // value, such as "Tank.gun: Gun.damage: " and then the reason.
            throw Error(info.name + "." + key + ": " + error.what());
        }
    }
    // Looks at the stored table and not at the record, so a default value doesn't satisfy a
    // required field, nor does a stored none. The walk up the bases includes the required fields
    // that they declare.
    for (const ClassInfo* declaring = &info; declaring; declaring = declaring->base) {
        for (const FieldMember& field : declaring->fields) {
            if (field.isRequired && stored[field.name].IsNone())
                throw Error(info.name + "." + field.name + " is required");
        }
    }
}

// The recursion goes up to the class without a base, which starts the table; on the way back each
// derived class adds the fields it declares itself.
Value WriteRecord(const void* record, const ClassInfo& info) {
    Value table = info.base ? WriteRecord(record, *info.base) : Value::Table();
    for (const FieldMember& field : info.fields)
        table.Set(field.name, field.type->write(field.In(record)));
    return table;
}

// Assigns to the fields, so both records must already be constructed and be of this class or one
// derived from it. Handles in the copy still refer to the original's objects until RelinkRecord
// has run.
void CopyFields(const void* from, void* to, const ClassInfo& info) {
    if (info.base) CopyFields(from, to, *info.base);
    for (const FieldMember& field : info.fields)
        field.type->copy(field.In(from), field.In(to));
}

void RelinkRecord(void* record, const ClassInfo& info, const CopyMap& copies) {
    if (info.base) RelinkRecord(record, *info.base, copies);
    for (const FieldMember& field : info.fields) {
        // Types that can't hold references have no relink function. Records and lists do if their
        // contents can be relinked, and so pass the call on to what they contain.
        if (field.type->relink) field.type->relink(field.In(record), copies);
    }
}

// A null reference is stored as none, not as an empty text.
Value WriteReference(const Object* object) {
    return object ? Value(object->Label()) : Value();
}

// These must match the extern template declarations in Fields.h: those keep other sources from
// instantiating the functions, so a type listed only there would fail to link.
template const FieldType& FieldTypeOf<bool>();
template const FieldType& FieldTypeOf<std::int32_t>();
template const FieldType& FieldTypeOf<std::uint32_t>();
template const FieldType& FieldTypeOf<std::int64_t>();
template const FieldType& FieldTypeOf<float>();
template const FieldType& FieldTypeOf<double>();
template const FieldType& FieldTypeOf<std::string>();
template const FieldType& FieldTypeOf<Vector2>();
template const FieldType& FieldTypeOf<Vector3>();
template const FieldType& FieldTypeOf<Color>();
template const FieldType& FieldTypeOf<std::vector<std::int32_t>>();
template const FieldType& FieldTypeOf<std::vector<float>>();
template const FieldType& FieldTypeOf<std::vector<std::string>>();

}  // namespace engine
