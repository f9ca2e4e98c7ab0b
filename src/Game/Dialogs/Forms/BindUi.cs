using System.Collections;
using System.Reflection;
using System.Text.RegularExpressions;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>A form with a row for each property that has a <see cref="ConfigTypeAttribute"/>. Changes take effect immediately.</summary>
public sealed partial class BindUi : Component, IView
{
    private const BindingFlags OwnProperties = BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly;

    private readonly UiTheme theme = UiTheme.Current;

    private delegate IConfigItem ItemFactory(object target, PropertyInfo property, IEnumerable options, OptionsControlType control);

    /// <summary>The objects whose properties are shown. Must be set before the form starts.</summary>
    public IList<object> Targets { get; set; } = [];

    void IView.Build() => this.AsColumn(gap: Space.Small).Padded(new Padding(12, Space.Tiny));

    /// <summary>Creates the rows. They can't be created in Build, because <see cref="Targets"/> is set after it.</summary>
    protected override void Start()
    {
        foreach (var target in Targets)
        {
            foreach (var property in PropertiesOf(target.GetType()))
            {
                var config = property.GetCustomAttribute<ConfigTypeAttribute>();
                if (config is null || config.Skip) continue;
                var item = CreateItem(target, property, config);
                this.Add(View<UiItem>(theme)).SetItem(item);
            }
        }
    }

    /// <summary>
    /// Returns the public properties of a type and its base types. Queries each type separately, because reflection hides the private
    /// setters of inherited properties.
    /// </summary>
    private static IEnumerable<PropertyInfo> PropertiesOf(Type? type) =>
        type is null ? [] : type.GetProperties(OwnProperties).Concat(PropertiesOf(type.BaseType)).DistinctBy(property => property.Name);

    /// <summary>Creates the item through which a row of the form reads and writes a property of the target.</summary>
    private static IConfigItem CreateItem(object target, PropertyInfo property, ConfigTypeAttribute config)
    {
        // Calls CreateTypedItem<T> by reflection, because T is the type of the property and only known at run time.
        var genericMethod = typeof(BindUi).GetMethod(nameof(CreateTypedItem), BindingFlags.NonPublic | BindingFlags.Static)!;
        var createItem = genericMethod.MakeGenericMethod(property.PropertyType).CreateDelegate<ItemFactory>();
        var item = createItem(target, property, OptionsFor(property.PropertyType, config), config.OptionsControl);
        if (property.GetCustomAttribute<MinMaxLimitAttribute>() is { } limit) item.MinMaxLimit = new Range(limit.Min, limit.Max);
        return item;
    }

    private static IEnumerable OptionsFor(Type type, ConfigTypeAttribute config)
    {
        if (type == typeof(string)) return config.StringOptions;
        if (type == typeof(int)) return config.IntOptions;
        return type.IsEnum ? config.EnumOptions.Select(option => Enum.ToObject(type, option)) : Array.Empty<object>();
    }

    private static ConfigItem<T> CreateTypedItem<T>(object target, PropertyInfo property, IEnumerable options, OptionsControlType control)
    {
        if (property is not { GetMethod: { } getter, SetMethod: { } setter })
            throw new ArgumentException($"[{property.Name}] can't be both read and written.", nameof(property));
        return new ConfigItem<T>(LabelOf(property.Name), typeof(T),
            setter.CreateDelegate<Action<T>>(target), getter.CreateDelegate<Func<T>>(target), [.. options.Cast<T>()], control);
    }

    /// <summary>Converts the name of a property to a label, for example "m_maxSpeed" to "MAX SPEED".</summary>
    private static string LabelOf(string name)
    {
        var withoutPrefix = Prefix().Replace(name, "");
        return WordStart().Replace(withoutPrefix, " ").Trim().ToUpperInvariant();
    }

    /// <summary>Matches prefixes such as "_" and "m_".</summary>
    [GeneratedRegex("^.??_")]
    private static partial Regex Prefix();

    /// <summary>Matches the position between a lowercase and an uppercase letter.</summary>
    [GeneratedRegex(@"(?<=\p{Ll})(?=\p{Lu})")]
    private static partial Regex WordStart();
}
