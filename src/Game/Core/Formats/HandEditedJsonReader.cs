using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>Reads what people may have edited by hand: they leave comments anywhere, and nobody else wants to meet one.</summary>
internal class HandEditedJsonReader(TextReader text) : JsonTextReader(text)
{
    public override bool Read()
    {
        while (base.Read())
            if (TokenType != JsonToken.Comment) return true;
        return false;
    }
}
