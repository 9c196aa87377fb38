#pragma once

#include "code/grammar.h"

namespace grammar {

/// The words that reading and colouring DSP code have in common.
struct DspWords {
    DspWords()
    {
        connectorType.add("streamin")("polyin")("monoin")("polyboolin")("streamboolin");
        connectorType.add("streamout")("polyout")("monoout")("polyboolout")("streamboolout");
        productOperator.add("%")("*")("/")("&")("|")("<")("<=")(">")(">=")("==")("!=");
        unaryFunction.add("log10")("rndint")("int")("sin1")("cos1")("tan1");
        binaryFunction.add("max")("min");
    }

    Names connectorType;
    Names productOperator; ///< all that bind more tightly than + and -
    Names unaryFunction;
    Names binaryFunction;
};

} // namespace grammar
