/*
 * Converts objects to JSON text and back, and clones them by doing both. A null source or text
 * gives null or the default value without running a serializer. Without explicit settings, ToJson
 * and FromJson use the Plain profile, whereas FromJsonOld and CloneJson use Bare. Both FromJson
 * variants go through Read, which accepts comments in the text.
 */
using Newtonsoft.Json;

namespace Rollendra.Game.Core;

public static partial class Utils
{
    /// <param name="ignoreErrors">Only has an effect if `settings` is null.</param>
    public static string? ToJson<T>(T? source, JsonSerializerSettings? settings = null, bool ignoreErrors = false) =>
        source is null ? null : JsonConvert.SerializeObject(source, settings ?? DefaultSettings(ignoreErrors));

    public static T? FromJson<T>(string? json, JsonSerializerSettings? settings = null, bool ignoreErrors = false) =>
        json is null ? default : Read<T>(json, settings ?? DefaultSettings(ignoreErrors));

    public static string? ToJsonOld<T>(
        T? source, bool ignoreErrors = false, bool ignoreFormating = false, JsonSerializerSettings? settings = null)
    {
        if (source is null) return null;

        settings ??= new JsonSerializerSettings
        {
            Formatting = ignoreFormating ? Formatting.None : Formatting.Indented,
            ContractResolver = ValueFieldsResolver.Instance,
        };
        // Unlike in ToJson, ignoreErrors also affects settings passed by the caller, and it
        // changes that very object.
        if (ignoreErrors) settings.SkipErrors().ReferenceLoopHandling = ReferenceLoopHandling.Ignore;
        return JsonConvert.SerializeObject(source, settings);
    }

    public static T? FromJsonOld<T>(string? source, JsonSerializerSettings? settings = null) =>
        source is null ? default : Read<T>(source, settings ?? JsonProfiles.Bare());

    /// <summary>Creates a deep copy by serializing and deserializing the object. Only includes what can be serialized to JSON.</summary>
    public static T? CloneJson<T>(T? source, JsonSerializerSettings? settings = null)
    {
        if (source is null) return default;
        settings ??= JsonProfiles.Bare();
        return JsonConvert.DeserializeObject<T>(JsonConvert.SerializeObject(source, settings), settings);
    }

    private static T? Read<T>(string json, JsonSerializerSettings settings)
    {
        using var reader = new HandEditedJsonReader(new StringReader(json));
        var serializer = JsonSerializer.Create(settings);
        // Otherwise the serializer would stop after the first value, and a text such as "{} 5"
        // would be accepted. Trailing comments still pass, because the reader skips them.
        serializer.CheckAdditionalContent = true;
        return serializer.Deserialize<T>(reader);
    }

    /// <summary>
    /// SkipErrors modifies the object it receives, which stays local because Plain creates a new
    /// one for each call.
    /// </summary>
    private static JsonSerializerSettings DefaultSettings(bool ignoreErrors) =>
        ignoreErrors ? JsonProfiles.Plain().SkipErrors() : JsonProfiles.Plain();
}
