#include "model/properties/prop_object.h"
