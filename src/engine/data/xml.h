#pragma once

#include <string>
#include <vector>

#include "engine/data/ordered_map.h"

/// An element of an XML text: what people write more prose in than data, such as dialogues.
struct XmlElement {
    std::string name;
    OrderedMap<std::string, std::string> attributes;
    std::vector<XmlElement> children;
    /// All between its tags, as it is written there, without space around it.
    std::string inside;

    /// Empty when it has none of that name.
    std::string attribute(const std::string& name) const;
    /// The first of that name; null when there is none.
    const XmlElement* child(const std::string& name) const;
};

/// The element that holds all others. What is wrong throws and names the place.
XmlElement parseXml(const std::string& text, const std::string& place = "XML");
