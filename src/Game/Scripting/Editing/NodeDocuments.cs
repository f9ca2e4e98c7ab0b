namespace Rollendra.Game.Scripting;

/// <summary>Loads the help texts that the script editor shows in its side panel.</summary>
public static class NodeDocuments
{
    /// <summary>Returns the help text for a node class. Despite the file extension, it's rich text for a label and not HTML.</summary>
    public static string Read(Type nodeClass) => File.ReadAllText(
        Path.Combine(Application.AssetsFolder, "VisualScriptings", "Docs", nodeClass.GetNameWithoutGenericArity() + ".html"));
}
