/*
 * Walks through the fields of an object and checks its numbers and its localized texts.
 * checkValues and checkValue call each other to go down through records and lists, and the path of
 * field names grows on the way, so that a fault says where it lies. Numbers are compared in
 * checkValues, where the neighbouring fields are at hand.
 */
#include "devtools/content/content_checks.h"
#include "engine/base/letters.h"
#include "engine/interface/values.h"

using Kind = ValueType::Kind;

/// "maxAmount" for "minAmount", "shipMaxDamage" for "shipMinDamage"; null when there is no such number.
static const Fields::Field* topOf(const Fields::Field& least, const Fields& fields) {
    std::string name = least.name;
    // A name that only happens to begin like this does no harm: "mineCount" becomes "maxeCount",
    // no such field is found and nothing is compared.
    if (name.starts_with("min")) name.replace(0, 3, "max");
    else if (const size_t at = name.find("Min"); at != name.npos) name.replace(at, 3, "Max");
    else return nullptr;
    const Fields::Field* top = fields.find(name);
    return top && top->type == least.type ? top : nullptr;
}

static void checkNumber(content::Faults& faults, const std::string& place, const Fields::Field& field,
                        const Fields& fields, const void* object) {
    auto valueOf = [&](const Fields::Field& of) { return ui::numberOf(*of.type, of.in(object)); };
    const std::string name = lowerCase(field.name), number = textOf(*field.type, field.in(object));
    // Both ends are allowed: 0 and 1 pass, 1.5 does not. The name is in lower case here, so
    // "chance" and "hitChance" both count.
    if ((name.ends_with("chance") || name.ends_with("resist")) && (valueOf(field) < 0 || valueOf(field) > 1))
        faults.push_back(place + ": " + number + " is no part of 1");
    const Fields::Field* top = topOf(field, fields);
    if (top && valueOf(field) > valueOf(*top)) faults.push_back(place + ": " + number + " is above its " + top->name);
}

static void checkValue(content::Faults& faults, const std::string& place, const ValueType& type, void* value) {
    if (&type == &ValueTypeOf<LocalizedText>::value)
        content::checkText(faults, place, *static_cast<const LocalizedText*>(value));
    else if (type.kind == Kind::Record) content::checkValues(faults, place, type.fields(), value);
    else if (type.items)
        for (auto& item : type.items(value)) checkValue(faults, place, *type.element, item.value);
}

void content::checkValues(Faults& faults, const std::string& place, const Fields& fields, const void* object) {
    for (auto& field : fields.list()) {
        // The texts are measured by this path: the dot before the name is what patterns like
        // "*._description" look for.
        const std::string where = place + "." + field.name;
        checkValue(faults, where, *field.type, field.in(object));
        if (field.type->kind == Kind::Real || field.type->kind == Kind::Integer)
            checkNumber(faults, where, field, fields, object);
    }
}
