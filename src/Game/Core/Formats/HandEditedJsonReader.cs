using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>JSON reader that skips comments, which users may have added to a file. The JSON converters don't support them.</summary>
internal class HandEditedJsonReader(TextReader text) : JsonTextReader(text)
{
    public override bool Read()
    {
        while (base.Read())
            if (TokenType != JsonToken.Comment) return true;
        return false;
    }
}
