using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Rollendra.Game.Core;

/// <summary>The two ways in which records are written as JSON. Every call makes new settings, so nobody can change another's.</summary>
/// <remarks>Names like "$id" and "$type" mean nothing special: an author may call a chapter so.</remarks>
public static class JsonProfiles
{
    /// <summary>
    /// Trees of blocks go deeper than the library's own limit of 64. There has to be one all the same: levels come from strangers,
    /// and a tree that only nests would end the program.
    /// </summary>
    private const int deepest = 1000;

    /// <summary>Progress, settings, scripts: everything is written, and what is read replaces what the constructor made.</summary>
    public static JsonSerializerSettings Plain() => new()
    {
        Formatting = Formatting.Indented,
        ObjectCreationHandling = ObjectCreationHandling.Replace,
        ConstructorHandling = ConstructorHandling.AllowNonPublicDefaultConstructor,
        Converters = [new StringEnumConverter(), new VersionConverter()],
        ContractResolver = ValueFieldsResolver.Instance,
        MaxDepth = deepest,
        MetadataPropertyHandling = MetadataPropertyHandling.Ignore,
    };

    /// <summary>
    /// Campaigns, levels and blocks: values at their type's default are left out and not assigned when read, and lists that the
    /// constructor made are filled in place.
    /// </summary>
    public static JsonSerializerSettings Catalogue() => new()
    {
        Formatting = Formatting.Indented,
        DefaultValueHandling = DefaultValueHandling.Ignore,
        ObjectCreationHandling = ObjectCreationHandling.Auto,
        ConstructorHandling = ConstructorHandling.AllowNonPublicDefaultConstructor,
        Converters = [new StringEnumConverter(), new VersionConverter(), new ColorJsonConverter()],
        ContractResolver = ValueFieldsResolver.Instance,
        MaxDepth = deepest,
        MetadataPropertyHandling = MetadataPropertyHandling.Ignore,

        // A name or description that looks like a date is a text all the same.
        DateParseHandling = DateParseHandling.None,
    };

    /// <summary>Nothing but the exact value: for copies and for the older text forms.</summary>
    internal static JsonSerializerSettings Bare() => new()
    {
        ObjectCreationHandling = ObjectCreationHandling.Replace,
        ContractResolver = ValueFieldsResolver.Instance,
        MaxDepth = deepest,
        MetadataPropertyHandling = MetadataPropertyHandling.Ignore,
    };

    /// <summary>Members that can't be written or read are skipped from now on.</summary>
    internal static JsonSerializerSettings SkipErrors(this JsonSerializerSettings settings)
    {
        settings.Error = (_, error) => error.ErrorContext.Handled = true;
        return settings;
    }
}
