using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Rollendra.Game.Core;

/// <summary>JSON settings for the different kinds of files. Each call returns a new object, so callers may change it.</summary>
public static class JsonProfiles
{
    /// <summary>
    /// Maximum nesting depth. Block trees exceed the default limit of 64. There has to be a limit, because a downloaded level with a very
    /// deep tree could cause a stack overflow.
    /// </summary>
    internal const int MaxDepth = 1000;

    /// <summary>For progress, settings and scripts. Writes all values, including default values.</summary>
    public static JsonSerializerSettings Plain() => Stored(new VersionConverter());

    /// <summary>
    /// For campaigns, levels and blocks. Ignores default values when writing and when reading. Adds the elements of lists to those that the
    /// constructor created.
    /// </summary>
    public static JsonSerializerSettings Catalogue()
    {
        var settings = Stored(new VersionConverter(), new ColorJsonConverter());
        settings.DefaultValueHandling = DefaultValueHandling.Ignore;
        settings.ObjectCreationHandling = ObjectCreationHandling.Auto;
        return settings;
    }

    /// <summary>Doesn't write default values. Sets missing values to their default when reading.</summary>
    public static JsonSerializerSettings Sparse()
    {
        var settings = Stored();
        settings.DefaultValueHandling = DefaultValueHandling.IgnoreAndPopulate;
        return settings;
    }

    /// <summary>Common base of all settings. Only CloneJson and FromJsonOld in Utils use it directly.</summary>
    internal static JsonSerializerSettings Bare() => new()
    {
        // By default, lists would be appended to those that the constructor created.
        ObjectCreationHandling = ObjectCreationHandling.Replace,
        ContractResolver = ValueFieldsResolver.Instance,
        MaxDepth = MaxDepth,

        // Text from users has to stay unchanged, even if it looks like "$id" or like a date.
        MetadataPropertyHandling = MetadataPropertyHandling.Ignore,
        DateParseHandling = DateParseHandling.None,
    };

    /// <summary>Common base for all files. To be readable, they are indented and contain the names of enum values.</summary>
    private static JsonSerializerSettings Stored(params JsonConverter[] converters)
    {
        var settings = Bare();
        settings.Formatting = Formatting.Indented;
        settings.ConstructorHandling = ConstructorHandling.AllowNonPublicDefaultConstructor;
        settings.Converters = [new StringEnumConverter(), .. converters];
        return settings;
    }

    /// <summary>Ignores members that can't be serialized or deserialized, instead of throwing.</summary>
    internal static JsonSerializerSettings SkipErrors(this JsonSerializerSettings settings)
    {
        settings.Error = (_, error) => error.ErrorContext.Handled = true;
        return settings;
    }
}
