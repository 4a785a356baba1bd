#include <gmock/gmock.h>

#include "devtools/content/content_checks.h"
#include "engine/scene/component.h"
#include "engine/scene/templates.h"

using testing::ElementsAre;
using testing::HasSubstr;

/// Names things of all kinds.
class Signpost : public Component {
public:
    std::string model;
    std::vector<std::string> debrisTemplates;
    void fields(Fields& f) override { f("model", model), f("debrisTemplates", debrisTemplates); }
};
static const RegisterComponent<Signpost> registered;

struct Content : testing::TestWithParam<content::Check> {};

TEST_P(Content, IsWhole) { EXPECT_THAT(GetParam().run(), testing::IsEmpty()); }

INSTANTIATE_TEST_SUITE_P(, Content, testing::ValuesIn(content::checks()), [](auto& test) { return std::string(test.param.name); });

TEST(ContentChecks, SayWhichTemplateNamesWhatIsNotThere) {
    Templates templates;
    templates.add(
        "crate",
        R"({ "children": { "lid": { "components": { "Signpost": { "model": "crate_lit", "debrisTemplates": ["crate", "shard"] } } } } })");
    EXPECT_THAT(content::checkTemplates(templates), ElementsAre("crate/lid/Signpost.model: there is no model 'crate_lit'",
                                                                "crate/lid/Signpost.debrisTemplates: there is no template 'shard'"));
}

TEST(ContentChecks, KnowWhatIsWrongWithAText) {
    const content::TextTable english{{"btn_buy", "Buy"}, {"btn_sell", "Sell"}, {"msg_sold", "{0} sold"}};
    const std::pair<content::TextTable, const char*> cases[] = {
        {{{"btn_buy", "买"}, {"msg_sold", "卖出{0}"}}, "btn_sell: missing"},
        {{{"btn_buy", "买"}, {"btn_sell", "卖"}, {"msg_sold", "卖出"}}, "msg_sold: does not fill in the same"},
        {{{"btn_buy", "全部都买下来吧"}, {"btn_sell", "卖"}, {"msg_sold", "卖出{0}"}}, "too long for a button by 1"},
        {{{"btn_buy", "买<b>"}, {"btn_sell", "卖"}, {"msg_sold", "卖出{0}"}}, "tags do not fit"},
        {{{"btn_buy", "买,"}, {"btn_sell", "卖"}, {"msg_sold", "卖出{0}"}}, "half-width punctuation"},
    };
    for (auto& [chinese, fault] : cases)
        EXPECT_THAT(content::checkTexts(english, chinese, DisplayLanguage::ChineseSimplified), ElementsAre(HasSubstr(fault)));
}
