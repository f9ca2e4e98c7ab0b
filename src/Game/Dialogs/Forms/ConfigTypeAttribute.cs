namespace Rollendra.Game.Dialogs;

/// <summary>How the options of a property are offered.</summary>
public enum OptionsControlType { Combobox, Switchbox, FileExplorer, EditList }

/// <summary>Gives a property a row in a generated form. Of the options, those of the property's type count.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class ConfigTypeAttribute : Attribute
{
    public string[] StringOptions { get; set; } = [];

    public int[] IntOptions { get; set; } = [];

    public object[] EnumOptions { get; set; } = [];

    public bool Skip { get; set; }

    /// <summary>Options can only be shown as a switch box.</summary>
    public OptionsControlType OptionsControl { get; set; }
}
