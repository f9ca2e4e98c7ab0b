using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>Reads files that people may have edited by hand. Skips all comments, so that no converter meets them.</summary>
internal class HandEditedJsonReader(TextReader text) : JsonTextReader(text)
{
    public override bool Read()
    {
        while (base.Read())
            if (TokenType != JsonToken.Comment) return true;
        return false;
    }
}
