namespace Rollendra.Game.Dialogs;

/// <summary>How the options of a property are offered.</summary>
public enum OptionsControlType { Combobox, Switchbox, FileExplorer, EditList }

/// <summary>Gives a property a row in a generated form. Only the options that match the property's type are used.</summary>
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
