/*
 * Parses XML with pugixml and copies it into a tree of XmlElement, which owns its strings and no
 * longer needs the parsed document.
 */
#include "engine/data/xml.h"

#include <pugixml.hpp>

#include <sstream>
#include <stdexcept>

std::string XmlElement::attribute(const std::string& name) const {
    // A missing attribute and an empty one look the same to the caller.
    return attributes.contains(name) ? attributes.at(name) : "";
}

const XmlElement* XmlElement::child(const std::string& name) const {
    // Finds the first child of that name. The pointer leads into `children` and holds only until
    // that list changes.
    auto found = std::ranges::find(children, name, &XmlElement::name);
    return found == children.end() ? nullptr : &*found;
}

static std::string trimmed(const std::string& text) {
    constexpr const char* space = " \t\r\n";
    size_t from = text.find_first_not_of(space);
    // For "  ab " the text starts at 2 and ends at 3, so 3 + 1 - 2 = 2 characters remain.
    return from == text.npos ? "" : text.substr(from, text.find_last_not_of(space) + 1 - from);
}

static XmlElement read(const pugi::xml_node& node) {
    XmlElement element{.name = node.name()};
    for (auto& attribute : node.attributes()) element.attributes[attribute.name()] = attribute.value();
    std::ostringstream inside;
    for (auto& child : node.children()) {
        if (child.type() == pugi::node_element) element.children.push_back(read(child));
        // Every child is printed, text included, so <p>Hi <b>you</b></p> has "Hi <b>you</b>"
        // inside, but only b among its children.
        child.print(inside, "", pugi::format_raw);
    }
    element.inside = trimmed(inside.str());
    return element;
}

XmlElement parseXml(const std::string& text, const std::string& place) {
    pugi::xml_document document;
    // Without `parse_ws_pcdata`, the space between two tags, as in <b>a</b> <i>b</i>, would be
    // lost from `inside`.
    auto result = document.load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_ws_pcdata,
                                       pugi::encoding_utf8);  // a guess at another one would count in other bytes
    if (!result) {
        auto line = 1 + std::count(text.begin(), text.begin() + result.offset, '\n');
        throw std::runtime_error(place + ", line " + std::to_string(line) + ": " + result.description());
    }
    return read(document.document_element());
}
