# Accessors return a Maybe where flatc's code returns a pointer that may be null.
s/^  const (.+) \*(\w+)\(\) const \{$/  Maybe<\1> \2() const {/
s/(verifier\.Verify\w+\(\w+\(\))\)/\1.get())/
# A field has the same name as the template's parameter.
s/return Index\(\);/return this->Index();/
