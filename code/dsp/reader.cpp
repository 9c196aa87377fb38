#include "code/dsp/reader.h"

#include "code/dsp/dsp_grammar.h"
#include "code/dsp/translator.h"

#include <functional>

using namespace grammar;

std::string_view ReadDspDeclarations(std::string_view text, DspDeclarations& declarations)
{
    const DspWords words;
    std::string_view keyword, name, first, second;
    std::vector<DspFloat>& floats = declarations.floats;

    const auto addConnector = WithText([&](std::string_view whole) {
        declarations.connectors.push_back({std::string(keyword), std::string(name), std::string(whole)});
    });
    const auto addFloat = Do([&] { floats.push_back({std::string(name)}); });
    const auto setValue = Do([&] { floats.back().initial = ToFloat(first); });
    const auto setRange = Do([&] { floats.back().initial = DspRandomRange{ToFloat(first), ToFloat(second)}; });
    const auto setSize = Do([&] { floats.back().arraySize = LeadingInt(first); });

    // clang-format off
    const Rule newName   = lexeme_d[Identifier()][Into(name)];
    const Rule value     = ('=' >> Real()[Into(first)])[setValue];
    const Rule random    = (ch_p('=') >> "rand" >> '(' >> Real()[Into(first)] >> ',' >> Real()[Into(second)] >> ')')[setRange];
    const Rule size      = ('[' >> Integer()[Into(first)] >> ']')[setSize];
    const Rule item      = newName[addFloat] >> !((size >> !(random | value)) | value);
    const Rule variables = "float" >> item >> *(',' >> item) >> ';';
    const Rule connector = (AsText(words.connectorType)[Into(keyword)] >> newName >> ';')[addConnector];
    // clang-format on

    return Read(text, Rule(*(variables | connector)));
}

std::string_view ReadDspBody(std::string_view text, const DspDeclarations& declarations, DspTranslator& translator)
{
    const DspWords words;
    Names scalar, array;
    for (const DspConnector& connector : declarations.connectors)
        scalar.Add(connector.name);
    for (const DspFloat& item : declarations.floats)
        (item.arraySize ? array : scalar).Add(item.name);

    using T = DspTranslator;
    const auto call = [&](auto operation) { return std::bind_front(operation, &translator); };
    const auto pushNumber = WithText([&](std::string_view number) { translator.PushNumber(ToFloat(number)); });
    const auto head = [&](const char* keyword, const auto& number, void (T::*begin)(int)) {
        const auto act = [&translator, begin](std::string_view digits) { (translator.*begin)(LeadingInt(digits)); };
        return str_p(keyword) >> '(' >> After(number, ch_p(')'), act) >> '{';
    };
    const auto tail = [&](auto end) { return ch_p('}')[Do(call(end))]; };

    int depth = 0;
    Rule sum;
    const auto expression = Nested(sum, depth);

    // clang-format off
    const Rule index  = '[' >> expression >> ']';
    const Rule factor = After(words.unaryFunction,  '(' >> expression >> ')',                      call(&T::CallFunction))
                      | After(words.binaryFunction, '(' >> expression >> ',' >> expression >> ')', call(&T::CallFunction))
                      | Real()[pushNumber]
                      | After(array - scalar, index, call(&T::ReadElement))
                      | After(scalar, epsilon_p, call(&T::PushScalar))
                      | ('(' >> expression >> ')');
    const Rule term   = factor >> *After(words.productOperator, factor, call(&T::ApplyOperator));
    sum               = term >> *After(ch_p('+') | '-', term, call(&T::ApplyOperator));

    const Rule statement = After(scalar, '=' >> expression >> ';', call(&T::Assign))
                         | (After(array, index, call(&T::SelectElement))
                            >> '=' >> expression >> ch_p(';')[Do(call(&T::AssignElement))]);

    const Rule hop   = head("hop",   Integer(),         &T::BeginHop)   >> *statement                >> tail(&T::EndHop);
    const Rule loop  = head("loop",  Integer(),         &T::BeginLoop)  >> *statement                >> tail(&T::EndLoop);
    const Rule stage = head("stage", range_p('0', '3'), &T::BeginStage) >> *(statement | hop | loop) >> tail(&T::EndStage);
    // clang-format on

    return Read(text, Rule(*(stage | statement | hop | loop)));
}
