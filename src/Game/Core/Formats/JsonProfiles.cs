using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Rollendra.Game.Core;

/// <summary>The ways in which records are written as JSON. Every call makes new settings, so nobody can change another's.</summary>
public static class JsonProfiles
{
    /// <summary>
    /// Trees of blocks go deeper than the library's own limit of 64. There has to be one all the same: levels come from strangers,
    /// and a tree that only nests would end the program.
    /// </summary>
    internal const int Deepest = 1000;

    /// <summary>Progress, settings, scripts: everything is written, and what is read replaces what the constructor made.</summary>
    public static JsonSerializerSettings Plain() => Stored(new VersionConverter());

    /// <summary>
    /// Campaigns, levels and blocks: values at their type's default are left out and not assigned when read, and lists that the
    /// constructor made are filled in place.
    /// </summary>
    public static JsonSerializerSettings Catalogue()
    {
        var settings = Stored(new VersionConverter(), new ColorJsonConverter());
        settings.DefaultValueHandling = DefaultValueHandling.Ignore;
        settings.ObjectCreationHandling = ObjectCreationHandling.Auto;
        return settings;
    }

    /// <summary>Values at their type's default are left out, and what the text leaves out gets that default when it is read.</summary>
    public static JsonSerializerSettings Sparse()
    {
        var settings = Stored();
        settings.DefaultValueHandling = DefaultValueHandling.IgnoreAndPopulate;
        return settings;
    }

    /// <summary>Nothing but the exact value: for copies and for the older text forms.</summary>
    internal static JsonSerializerSettings Bare() => new()
    {
        ObjectCreationHandling = ObjectCreationHandling.Replace,
        ContractResolver = ValueFieldsResolver.Instance,
        MaxDepth = Deepest,

        // What authors type is a text, also when it looks like "$id" or like a date.
        MetadataPropertyHandling = MetadataPropertyHandling.Ignore,
        DateParseHandling = DateParseHandling.None,
    };

    /// <summary>What all files have in common: people can read them.</summary>
    private static JsonSerializerSettings Stored(params JsonConverter[] converters)
    {
        var settings = Bare();
        settings.Formatting = Formatting.Indented;
        settings.ConstructorHandling = ConstructorHandling.AllowNonPublicDefaultConstructor;
        settings.Converters = [new StringEnumConverter(), .. converters];
        return settings;
    }

    /// <summary>Members that can't be written or read are skipped from now on.</summary>
    internal static JsonSerializerSettings SkipErrors(this JsonSerializerSettings settings)
    {
        settings.Error = (_, error) => error.ErrorContext.Handled = true;
        return settings;
    }
}
