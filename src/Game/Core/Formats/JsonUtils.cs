/*
 * Forwards each call unchanged to Utils, which decides how null is handled, which settings are the
 * default and when ignoreErrors applies.
 */
using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>Alias of the JSON methods in <see cref="Utils"/>.</summary>
public static class JsonUtils
{
    public static string? ToJson<T>(T? source, JsonSerializerSettings? settings = null, bool ignoreErrors = false) =>
        Utils.ToJson(source, settings, ignoreErrors);

    public static T? FromJson<T>(string? json, JsonSerializerSettings? settings = null, bool ignoreErrors = false) =>
        Utils.FromJson<T>(json, settings, ignoreErrors);
}
