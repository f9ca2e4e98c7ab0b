using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Rollendra.Game.Core;

/// <summary>JSON settings for the different kinds of records. Every call returns a new object, so that callers may change it.</summary>
public static class JsonProfiles
{
    /// <summary>
    /// How deeply JSON may be nested. Trees of blocks exceed the library's own limit of 64, but there has to be a limit: levels come from
    /// strangers, and a tree that is nested too deeply would crash the program.
    /// </summary>
    internal const int MaxDepth = 1000;

    /// <summary>For progress, settings and scripts. Writes all values. Values that are read replace those of the constructor.</summary>
    public static JsonSerializerSettings Plain() => Stored(new VersionConverter());

    /// <summary>
    /// For campaigns, levels and blocks. Values that equal their type's default are neither written nor assigned when read. Lists that the
    /// constructor made are filled, not replaced.
    /// </summary>
    public static JsonSerializerSettings Catalogue()
    {
        var settings = Stored(new VersionConverter(), new ColorJsonConverter());
        settings.DefaultValueHandling = DefaultValueHandling.Ignore;
        settings.ObjectCreationHandling = ObjectCreationHandling.Auto;
        return settings;
    }

    /// <summary>Doesn't write values that equal their type's default. Values missing in the text get that default when read.</summary>
    public static JsonSerializerSettings Sparse()
    {
        var settings = Stored();
        settings.DefaultValueHandling = DefaultValueHandling.IgnoreAndPopulate;
        return settings;
    }

    /// <summary>The common base of all settings. Used alone for copies and for the older text forms.</summary>
    internal static JsonSerializerSettings Bare() => new()
    {
        ObjectCreationHandling = ObjectCreationHandling.Replace,
        ContractResolver = ValueFieldsResolver.Instance,
        MaxDepth = MaxDepth,

        // Text that authors typed has to stay text, even if it looks like "$id" or like a date.
        MetadataPropertyHandling = MetadataPropertyHandling.Ignore,
        DateParseHandling = DateParseHandling.None,
    };

    /// <summary>The common base for all files: indented and with the names of enum values, so that people can read them.</summary>
    private static JsonSerializerSettings Stored(params JsonConverter[] converters)
    {
        var settings = Bare();
        settings.Formatting = Formatting.Indented;
        settings.ConstructorHandling = ConstructorHandling.AllowNonPublicDefaultConstructor;
        settings.Converters = [new StringEnumConverter(), .. converters];
        return settings;
    }

    /// <summary>Makes the settings skip members that can't be written or read.</summary>
    internal static JsonSerializerSettings SkipErrors(this JsonSerializerSettings settings)
    {
        settings.Error = (_, error) => error.ErrorContext.Handled = true;
        return settings;
    }
}
