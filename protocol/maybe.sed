# The build applies these changes to the C++ headers that flatc generates from the schema files.
#
# Functions that read a field return a Maybe instead of a pointer that may be null.
s/^  const (.+) \*(\w+)\(\) const \{$/  Maybe<\1> \2() const {/
s/(verifier\.Verify\w+\(\w+\(\))\)/\1.get())/
# Some records have a field named Index. In the template get_field, the template's parameter Index hides this field.
s/return Index\(\);/return this->Index();/
