/*
 * Parses small XML texts and checks the resulting tree, then feeds in broken ones and checks the
 * error.
 */
#include "engine/data/xml.h"

#include <gtest/gtest.h>

TEST(Xml, GivesElementsWithWhatTheyHold) {
    XmlElement root = parseXml(
        R"(<?xml version="1.0"?><play><!-- first --><line who="Ada" id='1'> Go <b>now</b> &amp; run. </line><line/></play>)");
    EXPECT_EQ(root.name, "play");
    ASSERT_EQ(root.children.size(), 2);
    const XmlElement& line = *root.child("line");
    EXPECT_EQ(line.attribute("who"), "Ada");
    // A missing attribute reads as empty text, and a missing child below as a null pointer, so
    // neither needs an exception.
    EXPECT_EQ(line.attribute("when"), "");
    // The inside is the raw text with the blanks at both ends removed; tags and entities in it
    // stay as written.
    EXPECT_EQ(line.inside, "Go <b>now</b> &amp; run.");
    EXPECT_EQ(root.child("curtain"), nullptr);
}

TEST(Xml, TellsWhereItIsWrong) {
    const std::string zeros(4, '\0');
    for (const std::string& wrong : {std::string(), std::string("<a>\n<b></a>"), zeros, zeros + "<\0\0\0a>"}) {
        try {
            parseXml(wrong, "play.xml");
            // Reached only when the parser accepted the text, which must fail the test too.
            ADD_FAILURE() << wrong;
        } catch (const std::exception& e) {
            // The message must begin with the name that was passed in, followed by the line.
            EXPECT_EQ(std::string(e.what()).find("play.xml, line "), 0) << e.what();
        }
    }
}
