#pragma once

namespace host {

class Document;

// Called as a document comes and goes.
void AddLivingDocument(Document& document);
void RemoveLivingDocument(Document& document);

}  // namespace host
