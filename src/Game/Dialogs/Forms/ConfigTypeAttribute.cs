namespace Rollendra.Game.Dialogs;

/// <summary>The control in which the user chooses one of the options of a property.</summary>
public enum OptionsControlType { Combobox, Switchbox, FileExplorer, EditList }

/// <summary>Adds a property to generated forms. To let the user choose from a list, set the options for the property's type.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class ConfigTypeAttribute : Attribute
{
    public string[] StringOptions { get; set; } = [];

    public int[] IntOptions { get; set; } = [];

    public object[] EnumOptions { get; set; } = [];

    public bool Skip { get; set; }

    /// <summary>Must be <see cref="OptionsControlType.Switchbox"/> if there are options, since no other control is implemented.</summary>
    public OptionsControlType OptionsControl { get; set; }
}
