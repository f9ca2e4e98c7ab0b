using System.Security.Cryptography;
using System.Text;

namespace Rollendra.Engine.App;

/// <summary>An id that never changes on one machine, but reveals nothing about it.</summary>
internal static class DeviceIdentity
{
    private static string? value;

    public static string Value => value ??= Make();

    private static string Make()
    {
        var machine = MachineId();
        return machine == null
            ? KeptRandomId()
            : Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes("Rollendra" + machine)))[..32];
    }

    private static string? MachineId()
    {
        try
        {
            const string key = @"HKEY_LOCAL_MACHINE\SOFTWARE\Microsoft\Cryptography";
            if (OperatingSystem.IsWindows()) return Microsoft.Win32.Registry.GetValue(key, "MachineGuid", null) as string;
            foreach (var file in new[] { "/etc/machine-id", "/var/lib/dbus/machine-id" })
                if (File.Exists(file) && File.ReadAllText(file).Trim() is { Length: > 0 } id) return id;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or System.Security.SecurityException)
        {
        }

        return null;
    }

    /// <summary>Outside the data folder, so that clearing all data doesn't make old saves unreadable.</summary>
    private static string KeptRandomId()
    {
        var folder = Environment.GetFolderPath(Environment.SpecialFolder.ApplicationData, Environment.SpecialFolderOption.DoNotVerify);
        var file = Path.Combine(folder, "rollendra-device");
        if (File.Exists(file) && File.ReadAllText(file).Trim() is { Length: 32 } kept) return kept;

        var made = RandomNumberGenerator.GetHexString(32, lowercase: true);
        SafeFile.Write(file, made);
        return made;
    }
}
