// Takes the icon font and the names of its icons over from the npm package "material-design-icons-iconfont":
//   npm pack material-design-icons-iconfont@4.0.5 && tar xzf *.tgz && dotnet run tools/icons.cs package
using System.Text.RegularExpressions;

// Icons whose names can't be used as names in C#.
var renamed = new Dictionary<string, string>
{
    ["3d_rotation"] = "rotation_3d",
    ["class"] = "class_icon",
    ["event"] = "event_icon",
    ["explicit"] = "explicit_icon",
    ["lock"] = "lock_icon",
    ["public"] = "public_icon",
};

var package = args[0];
var table = File.ReadAllText(Path.Combine(package, "src/_variables.scss"));
var icons = Regex.Matches(table, "\"(\\w+)\": ([0-9a-f]{4})").Select(match => (Name: match.Groups[1].Value, Code: match.Groups[2].Value));
var constants = icons.Select(icon =>
    $"    public const string {renamed.GetValueOrDefault(icon.Name, icon.Name)} = \"\\u{icon.Code.ToUpperInvariant()}\";");

File.WriteAllText("src/Game/Core/Text/GoogleIcons.cs", $$"""
    // Written by tools/icons.cs.
    namespace Rollendra.Game.Core;

    /// <summary>The characters that show an icon in the icon font.</summary>
    public static class GoogleIcons
    {
    {{string.Join("\n", constants)}}
    }

    """);
File.Copy(Path.Combine(package, "dist/fonts/MaterialIcons-Regular.ttf"), "assets/fonts/MaterialIcons-Regular.ttf", overwrite: true);
File.Copy(Path.Combine(package, "LICENSE"), "assets/fonts/MaterialIcons-LICENSE.txt", overwrite: true);
