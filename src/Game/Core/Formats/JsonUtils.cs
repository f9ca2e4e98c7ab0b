using Newtonsoft.Json;

namespace Rollendra.Game.Core;

/// <summary>The JSON helpers under the name that visual scripts use.</summary>
public static class JsonUtils
{
    public static string? ToJson<T>(T? source, JsonSerializerSettings? settings = null, bool ignoreErrors = false) =>
        Utils.ToJson(source, settings, ignoreErrors);

    public static T? FromJson<T>(string? json, JsonSerializerSettings? settings = null, bool ignoreErrors = false) =>
        Utils.FromJson<T>(json, settings, ignoreErrors);
}
