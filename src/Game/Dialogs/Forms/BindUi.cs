using System.Collections;
using System.Reflection;
using System.Text.RegularExpressions;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>A form with a row for each property that has a <see cref="ConfigTypeAttribute"/>. Edits change the property at once.</summary>
public sealed partial class BindUi : Component, IView
{
    private const BindingFlags OwnProperties = BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly;

    private readonly UiTheme theme = UiTheme.Current;

    /// <summary>Read once, when the form starts.</summary>
    public IList<object> Targets { get; set; } = [];

    void IView.Build() => this.AsColumn(gap: Space.Small).Padded(new Padding(12, Space.Tiny));

    /// <summary>Makes the rows here and not in Build, because the targets are only known now.</summary>
    protected override void Start()
    {
        foreach (var target in Targets)
        {
            foreach (var property in PropertiesOf(target.GetType()))
            {
                if (property.GetCustomAttribute<ConfigTypeAttribute>() is not { Skip: false } config) continue;
                var item = ItemFor(target, property, config);
                this.Add(View<UiItem>(theme)).SetItem(item);
            }
        }
    }

    /// <summary>Includes the base types one by one, because only the declaring type gives access to private setters.</summary>
    private static IEnumerable<PropertyInfo> PropertiesOf(Type? type) =>
        type is null ? [] : type.GetProperties(OwnProperties).Concat(PropertiesOf(type.BaseType)).DistinctBy(property => property.Name);

    /// <summary>Connects a row of the form with a property of the target.</summary>
    private static IConfigItem ItemFor(object target, PropertyInfo property, ConfigTypeAttribute config)
    {
        var type = property.PropertyType;
        IEnumerable options = type == typeof(string) ? config.StringOptions
            : type == typeof(int) ? config.IntOptions
            : type.IsEnum ? config.EnumOptions.Select(option => Enum.ToObject(type, option))
            : Array.Empty<object>();

        // Reflection is needed because the property's type, which is the item's type argument, is known only at run time.
        var makeItem = typeof(BindUi).GetMethod(nameof(MakeItem), BindingFlags.NonPublic | BindingFlags.Static)!
            .MakeGenericMethod(type).CreateDelegate<Func<object, PropertyInfo, IEnumerable, OptionsControlType, IConfigItem>>();
        var item = makeItem(target, property, options, config.OptionsControl);
        if (property.GetCustomAttribute<MinMaxLimitAttribute>() is { } limit) item.MinMaxLimit = new Range(limit.Min, limit.Max);
        return item;
    }

    private static ConfigItem<T> MakeItem<T>(object target, PropertyInfo property, IEnumerable options, OptionsControlType control)
    {
        if (property is not { GetMethod: { } getter, SetMethod: { } setter })
            throw new ArgumentException($"[{property.Name}] can't be both read and written.", nameof(property));
        return new ConfigItem<T>(LabelOf(property.Name), typeof(T),
            setter.CreateDelegate<Action<T>>(target), getter.CreateDelegate<Func<T>>(target), [.. options.Cast<T>()], control);
    }

    /// <summary>"m_maxSpeed" becomes "MAX SPEED".</summary>
    private static string LabelOf(string name)
    {
        var withoutPrefix = Prefix().Replace(name, "");
        return WordStart().Replace(withoutPrefix, " ").Trim().ToUpperInvariant();
    }

    /// <summary>An underscore at the start, with or without one character before it.</summary>
    [GeneratedRegex("^.??_")]
    private static partial Regex Prefix();

    /// <summary>The place between a small and a capital letter.</summary>
    [GeneratedRegex(@"(?<=\p{Ll})(?=\p{Lu})")]
    private static partial Regex WordStart();
}
